#include "screens/map/MapCoinsPanelSB.h"

#include "account/billing/DepositsList.h"
#include "account/friends/ViralManager.h"
#include "engine/settings/Settings.h"
#include "platform/text/TextField.h"
#include "screens/shop/Shops.h"
#include "ui/text/MoneyField.h"

namespace ravelo {

MapCoinsPanelSB::MapCoinsPanelSB() : UIContainerSB("map_coins_panel") {
  soundShow = soundHide = "";
}

void MapCoinsPanelSB::initialize() {
  onClick("coins", [] {
    if (DepositsList::loaded()) Shops::showPacks();
  });
  Shops::makeRoomForCoins(*getDialogElement("coins"));
  animationButton(*getDialogElement("coins|btn_buy_coins"));
  MoneyField::initField(getDialogElement<TextField>("coins|TEXT_GOLD_VALUE"));

  setVisible("invite", Settings::FB_ENABLED());
  onClick("invite", [] { ViralManager::invite(); });
}

}  // namespace ravelo
