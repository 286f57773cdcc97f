#include "screens/game/TabletOverSB.h"

#include "platform/display/Container.h"

namespace ravelo {

void TabletOverSB::initialize() {
  MC()->setTouchable(false);
}

void TabletOverSB::light() {
  ++_showCounter;
  show();
}

void TabletOverSB::dim() {
  if (_showCounter > 0 && --_showCounter == 0) hide();
}

}  // namespace ravelo
