#include "board/view/FieldContainer.h"

#include <algorithm>
#include <cmath>

#include "board/view/BoardSpace.h"
#include "board/view/FieldView.h"
#include "match3/board/ActiveFieldModel.h"
#include "platform/graphics/Renderer.h"

namespace ravelo {

// Fades out from a rectangle to the edge of its clip.
class FieldContainer::FadingLayer : public Container {
 public:
  Rectangle solid;

  void draw(Renderer& renderer, const DrawState& state) override {
    DrawState own = state;
    own.solid = state.matrix.boundsOf(solid);
    Container::draw(renderer, own);
  }
};

FieldContainer::FieldContainer()
    : _ground(addChild(std::make_shared<FadingLayer>())),
      _marks(addChild(std::make_shared<FadingLayer>())),
      _air(addChild(std::make_shared<Container>())) {
  _marks->setTouchable(false);
  _air->setTouchable(false);
  moveWindow();
}

void FieldContainer::setField(const std::shared_ptr<FieldView>& field) {
  _field = addChildAt(field, indexOf(*_marks));
  moveWindow();
}

void FieldContainer::setX(double x) {
  Container::setX(x);
  moveWindow();
}

void FieldContainer::setY(double y) {
  Container::setY(y);
  moveWindow();
}

Container& FieldContainer::ground() const {
  return *_ground;
}

Container& FieldContainer::marks() const {
  return *_marks;
}

void FieldContainer::setBoard(const Rectangle& board) {
  _board = board;
  moveWindow();
}

Point FieldContainer::placeFor(FieldCoord target) {
  return {(ActiveFieldModel::CAMERA_FOCUS - target.x) * CELL_SIZE,
          (ActiveFieldModel::CAMERA_FOCUS - target.y) * CELL_SIZE};
}

void FieldContainer::lookAt(FieldCoord target) {
  const Point place = placeFor(target);
  setPosition(place.x, place.y);
}

void FieldContainer::moveWindow() {
  const Rectangle window{-std::trunc(x()), -std::trunc(y()), WINDOW, WINDOW};
  if (_field) _field->setWindow(window);

  // A frame that just looks out of the window stays whole.
  constexpr double FRAME = 32;
  const auto solidBorder = [](double outside) { return BORDER - std::clamp(outside - FRAME, 0.0, BORDER); };
  const double left = solidBorder(window.x - _board.x), top = solidBorder(window.y - _board.y);
  const double right = solidBorder(_board.right() - window.right()),
               bottom = solidBorder(_board.bottom() - window.bottom());
  for (const auto& layer : {_ground, _marks}) {
    layer->setClip(window.grown(BORDER));
    layer->solid = {window.x - left, window.y - top, WINDOW + left + right, WINDOW + top + bottom};
  }
}

}  // namespace ravelo
