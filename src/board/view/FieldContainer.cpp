#include "board/view/FieldContainer.h"

#include <algorithm>
#include <cmath>

#include "board/view/BoardSpace.h"
#include "board/view/FieldView.h"
#include "match3/board/ActiveFieldModel.h"

namespace ravelo {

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
  // `outside` is how far the framed board sticks out of the window on that side. A frame that just looks out
  // stays whole.
  constexpr double FRAME = 32;
  const auto solidBorder = [](double outside) { return BORDER - std::clamp(outside - FRAME, 0.0, BORDER); };
  const double left = solidBorder(window.x - _board.x), top = solidBorder(window.y - _board.y);
  const double right = solidBorder(_board.right() - window.right()),
               bottom = solidBorder(_board.bottom() - window.bottom());
  const BoardSight sight{
      .solid = {window.x - left, window.y - top, WINDOW + left + right, WINDOW + top + bottom},
      .edge = window.grown(BORDER)};
  _ground->setSight(sight);
  _marks->setSight(sight);
  if (_field) _field->setWindow(window, sight);
}

}  // namespace ravelo
