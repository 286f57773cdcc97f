#include "screens/shop/CoinsBalancePanelSB.h"

#include "account/billing/DepositsList.h"
#include "board/effects/Pictures.h"
#include "engine/core/Framework.h"
#include "platform/display/Container.h"
#include "platform/display/Stage.h"
#include "platform/text/TextField.h"
#include "platform/time/FrameClock.h"
#include "screens/shop/MenuShopPacksSB.h"
#include "ui/dialogs/PopupManager.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"
#include "ui/text/MoneyField.h"

namespace ravelo {

namespace {

constexpr int COINS = 5;
constexpr double COIN_SIZE = 46, FLIGHT_TIME = 0.4, INTERVAL = 0.06;

}  // namespace

CoinsBalancePanelSB::CoinsBalancePanelSB() : UIContainerSB("coins_panel") {
  soundShow = soundHide = {};
}

void CoinsBalancePanelSB::makeRoom(Node& node) {
  auto& panel = getInstance();
  const auto step = [&panel, &node] { node.setVisible(!panel.isVisible() || panel.isClosing()); };
  panel._changed.addListener(node, step);
  step();
}

void CoinsBalancePanelSB::initialize() {
  MoneyField::initField(getDialogElement<TextField>("strip|TEXT_GOLD_VALUE"));
  onClick("strip", &CoinsBalancePanelSB::openShop);
  _changed.brodcaste();
}

void CoinsBalancePanelSB::openShop() {
  const bool isOpen = std::dynamic_pointer_cast<MenuShopPacksSB>(PopupManager::current()) != nullptr;
  if (DepositsList::loaded() && !isOpen) PopupManager::showPopup<MenuShopPacksSB>();
}

// One after the other, above whatever dialog is open.
void CoinsBalancePanelSB::fly(const Node& thing, bool isHomewards) {
  const auto& layer = getInstance().MC();
  const auto home = elementOf(layer, "strip|coin");
  if (!home || !thing.stage()) return;
  Point start = home->boundsIn(*layer).center(), end = thing.boundsIn(*layer).center();
  if (isHomewards) {
    std::swap(start, end);
    frames().delayCall(
        FLIGHT_TIME, [] { SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::COLLECT_AWARD); });
  }
  for (int number = 0; number < COINS; ++number) {
    const auto coin = Pictures::put(*layer, "gold_coin", start);
    coin->setScale(COIN_SIZE / coin->width());
    coin->setVisible(false);
    frames()
        .tween(*coin, FLIGHT_TIME, Ease::IN_OUT)
        ->to(Property::X, end.x)
        .to(Property::Y, end.y)
        .delay(number * INTERVAL)
        .ownedBy(*coin)
        .onStart([&node = *coin] { node.setVisible(true); })
        .onComplete([&node = *coin] { node.removeFromParent(true); });
  }
}

}  // namespace ravelo
