#include "board/view/FieldContainer.h"

#include <cmath>

#include "board/view/FieldView.h"

namespace ravelo {

FieldContainer::FieldContainer()
    : _ground(addChild(std::make_shared<Container>())),
      _marks(addChild(std::make_shared<Container>())),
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

void FieldContainer::moveWindow() {
  const double left = -std::trunc(x()), top = -std::trunc(y());
  const auto windowWith = [left, top](double border) {
    return Rectangle{left - border, top - border, WINDOW + 2 * border, WINDOW + 2 * border};
  };
  _ground->setClip(windowWith(BORDER));
  if (_field) _field->setWindow(windowWith(0));
  _marks->setClip(windowWith(BIG_BORDER));  // hatches stand a whole cell outside
}

}  // namespace ravelo
