#include "screens/shop/MenuGetLifeSB.h"

#include <string>

#include "account/billing/DepositsList.h"
#include "account/friends/SocialNetwork.h"
#include "account/lives/Lives.h"
#include "engine/locale/Locale.h"
#include "engine/settings/Settings.h"
#include "platform/display/Container.h"
#include "platform/text/TextField.h"
#include "screens/friends/FriendPickers.h"
#include "ui/dialogs/PopupManager.h"
#include "ui/text/TimerLife.h"

namespace ravelo {

namespace {

constexpr int LIFE_COST = 9;  // where the catalogue doesn't say
constexpr double LOWER = 30;  // the key for friends, if there is no other

}  // namespace

void MenuGetLifeSB::initialize() {
  ShopDialog::initialize();
  const auto& lives = Lives::instance();
  const std::string variant = lives.hasLives() ? "1" : "2";
  setText("title|TEXT_TITLE_GETLIFE", Locale::T("shop_lives_title_" + variant));
  setText("TEXT_ASK_FRIENDS_FOR_LIFE", Locale::T("shop_lives_description_" + variant));
  const auto life = DepositsList::getProductByCode("life");
  setText("BTN_BUY|TEXT_VALUE_GOLD", std::to_string(life ? life->priceCoins : LIFE_COST));
  if (lives.hasLives())  // nothing is sold, and Enter closes
    onClick("BTN_BUY", &MenuGetLifeSB::hide).setVisible(false);
  else
    animationButton(*onPurchase("BTN_BUY", &MenuGetLifeSB::buyLife).container());

  auto& ask = onClick("BTN_ASK", [] {
    if (SocialNetwork::isGuest()) return LoginOffer::show();
    PopupManager::showPopup<MenuAskLivesSB>();
  });
  ask.setEnabled(Settings::FB_ENABLED());
  if (Settings::FB_ENABLED()) animationButton(*ask.container());
  if (lives.hasLives()) ask.container()->setY(ask.container()->y() + LOWER);

  TimerLife::initTimerText(getDialogElement<TextField>("TEXT_LIVES_NUMBER"),
                           getDialogElement<TextField>("BACK_TIMER|TEXT_TIMER"),
                           getDialogElement<TextField>("BACK_TIMER|TEXT_TIME_TO_NEXT_LIFE"));
  Lives::instance().changed.addListener(*this, &MenuGetLifeSB::showTimer);
  showTimer();
}

void MenuGetLifeSB::showTimer() {
  const auto& lives = Lives::instance();
  setVisible("BACK_TIMER", !lives.isFull() || lives.isUnlimited());
}

// All lives may have grown back meanwhile.
void MenuGetLifeSB::buyLife() {
  if (Lives::instance().isFull()) return hide();
  buy(DepositsList::getProductByCode("life"));
}

}  // namespace ravelo
