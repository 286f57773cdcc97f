#include "screens/map/MapLivesPanelSB.h"

#include <numbers>

#include "account/billing/DepositsList.h"
#include "account/wheel/WheelController.h"
#include "base/StringUtils.h"
#include "engine/core/Framework.h"
#include "platform/display/Container.h"
#include "platform/text/TextField.h"
#include "platform/time/FrameClock.h"
#include "screens/map/MapHooks.h"
#include "screens/promotions/Promotions.h"
#include "screens/shop/Shops.h"
#include "ui/text/TimerFreeSpin.h"
#include "ui/text/TimerLife.h"

namespace ravelo {

namespace {

constexpr double WHEEL_TURN = 105;  // seconds

}  // namespace

MapLivesPanelSB::MapLivesPanelSB() : UIContainerSB("map_lives_panel") {
  soundShow = soundHide = "";
}

void MapLivesPanelSB::initialize() {
  onClick("life", [] {
    if (DepositsList::loaded()) MapHooks::get().openLives();
  });
  Shops::makeRoomForCoins(*getDialogElement("life"));
  animationButton(*getDialogElement("life|btn_buy_life"));
  TimerLife::initTimerText(getDialogElement<TextField>("life|TEXT_LIFE_VALUE"),
                           getDialogElement<TextField>("life|TEXT_LIFE_INDICATOR"));

  onClick("sale", [] {
    if (const auto deal = Promotions::runningDeal(); deal.timeLeft > 0) Shops::showSuperDeal(deal.code);
  });
  MC()->addEventListener(NodeEvent::ENTER_FRAME, listener(&MapLivesPanelSB::showDeal));
  showDeal();

  setVisible("wheel", WheelController::instance().isActive());
  onClick("wheel", [] { MapHooks::get().openWheel(); });
  TimerFreeSpin::initTimerText(getDialogElement<TextField>("wheel|txt_timer"));
  const auto disc = getDialogElement("wheel|wheel|wheel");
  frames()
      .tween(*disc, WHEEL_TURN)
      ->from(Property::ROTATION, disc->rotation(), disc->rotation() + 2 * std::numbers::pi)
      .repeat(0)
      .ownedBy(*disc);
}

void MapLivesPanelSB::showDeal() {
  const auto deal = Promotions::runningDeal();
  setVisible("sale", deal.timeLeft > 0);
  if (deal.timeLeft > 0) setText("sale|txt_timer", StringUtils::getTextTime(deal.timeLeft));
}

}  // namespace ravelo
