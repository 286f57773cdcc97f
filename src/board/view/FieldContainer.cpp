#include "board/view/FieldContainer.h"

#include <cmath>

namespace ravelo {

FieldContainer::FieldContainer()
    : _ground(addChild(std::make_shared<Container>())),
      _middle(addChild(std::make_shared<Container>())),
      _marks(addChild(std::make_shared<Container>())),
      _air(addChild(std::make_shared<Container>())) {
  _marks->setTouchable(false);
  _air->setTouchable(false);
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
  _middle->setClip(windowWith(0));
  _marks->setClip(windowWith(BIG_BORDER));  // hatches stand a whole cell outside
}

}  // namespace ravelo
