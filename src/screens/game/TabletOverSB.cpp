#include "screens/game/TabletOverSB.h"

#include <algorithm>

#include "platform/display/Container.h"

namespace ravelo {

void TabletOverSB::initialize() {
  UIContainerSB::initialize();
  if (MC()) MC()->setTouchable(false);
}

void TabletOverSB::show(bool) {
  UIContainerSB::show(true);
  ++_showCounter;
}

void TabletOverSB::hide(bool) {
  _showCounter = std::max(0, _showCounter - 1);
  if (_showCounter == 0) UIContainerSB::hide(true);
}

}  // namespace ravelo
