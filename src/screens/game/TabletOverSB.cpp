/*
 * Fades in a layer that takes no touches, and keeps the booster buttons hidden from its opening
 * until onHide().
 */
#include "screens/game/TabletOverSB.h"

#include "engine/core/Framework.h"
#include "platform/display/Container.h"
#include "platform/time/FrameClock.h"
#include "screens/game/GameField.h"

namespace ravelo {

namespace {

// Shared by the fade in and hideTime, so coming and going take equally long.
constexpr double FADE_TIME = 0.2;

}  // namespace

TabletOverSB::TabletOverSB() : UIContainerSB("tablet_over") {
  hideTime = FADE_TIME;
}

void TabletOverSB::initialize() {
  MC()->setTouchable(false);
  frames().tween(*MC(), FADE_TIME)->from(Property::ALPHA, 0, 1).ownedBy(*MC());
  GameField::getInstance().showBoosterButtons(false);
}

void TabletOverSB::onHide() {
  GameField::getInstance().showBoosterButtons(true);
}

}  // namespace ravelo
