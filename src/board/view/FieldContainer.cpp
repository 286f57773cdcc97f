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
  const Rectangle framed{left - BORDER, top - BORDER, WINDOW + 2 * BORDER, WINDOW + 2 * BORDER};
  _ground->setClip(framed);
  _middle->setClip(Rectangle{left, top, WINDOW, WINDOW});
  _marks->setClip(framed);
}

}  // namespace ravelo
