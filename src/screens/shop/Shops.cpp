#include "screens/shop/Shops.h"

#include <algorithm>
#include <iterator>
#include <stdexcept>
#include <string>
#include <utility>

#include "account/billing/PurchaseResult.h"
#include "account/promotions/PromoCodes.h"
#include "account/server/Application.h"
#include "base/Lifetime.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/start/Message.h"
#include "screens/shop/CoinsBalancePanelSB.h"
#include "screens/shop/MenuGetLifeSB.h"
#include "screens/shop/MenuShopBoostersSB.h"
#include "screens/shop/MenuShopPacksSB.h"
#include "screens/shop/MenuSuccessfulBuySB.h"
#include "screens/shop/MenuSuperDealSB.h"
#include "screens/shop/MenuUnSuccessfulBuySB.h"

namespace ravelo {

namespace {

// Shows how purchases for money end, wherever the player is by then.
class Cashier : public Lifetime {
 public:
  Cashier() {
    Framework::addEventListener(FwEventType::BILLING_REQUEST_BUY_DONE, listener(&Cashier::onDone));
    Framework::addEventListener(FwEventType::BILLING_REQUEST_BUY_FAILED, listener(&Cashier::onFailed));
    Framework::addEventListener(FwEventType::BILLING_REQUEST_BUY_DISMISSED, listener(&Cashier::onDismissed));
    Framework::addEventListener(FwEventType::BILLING_REQUEST_BUY_PENDING, listener(&Cashier::onPending));
  }

 private:
  void onDone(const Event& event) {
    PopupManager::showPopup<MenuSuccessfulBuySB>(event.data.native<PurchaseResult>()->product);
  }
  void onFailed(const Event& event) {
    switch (event.data.native<PurchaseResult>()->money) {
      case PurchaseResult::Money::KEPT:
        return tryAgain(event, "purchase_failed_try_again");
      case PurchaseResult::Money::UNCONFIRMED:
        return tryAgain(event, "purchase_unconfirmed", "purchase_unconfirmed_title");
      case PurchaseResult::Money::REJECTED:
        return Message::showError("purchase_rejected", "purchase_failed_title");
    }
  }
  void onPending() { Message::showMessage("purchase_pending", "purchase_pending_title"); }
  void onDismissed(const Event& event) { tryAgain(event, "purchase_cancelled"); }
  static void tryAgain(const Event& event, std::string message, std::string title = "purchase_failed_title") {
    const auto result = event.data.native<PurchaseResult>();
    PopupManager::showPopup<MenuUnSuccessfulBuySB>(result->product, result->quantity, std::move(message),
                                                   std::move(title));
  }
};

// The window of a limited offer.
struct Deal {
  std::string_view promotion;
  PopupManager::Request (*show)();
  PopupManager::Request (*push)();
  bool (*isFor)(std::string_view place);
};
template <class Window>
constexpr Deal windowOf() {
  return {Window::CODE, &PopupManager::showPopup<Window>, &PopupManager::pushPopup<Window>,
          &Window::isConditionsFulfilled};
}
constexpr Deal DEALS[] = {windowOf<MenuSuperDealSB>(), windowOf<MenuSuperDeal2SB>()};
static_assert(std::ranges::equal(DEALS, PromoCodes::DEALS, {}, &Deal::promotion),
              "each of PromoCodes::DEALS has its window here, in the same order");

const Deal& dealOf(std::string_view promotion) {
  const Deal* deal = std::ranges::find(DEALS, promotion, &Deal::promotion);
  if (deal == std::end(DEALS))
    throw std::invalid_argument("No window for the deal " + std::string(promotion));
  return *deal;
}

}  // namespace

// Nobody shall pay for coins that he has: they may have come from another device, or after a lost answer.
PopupManager::Request Shops::showPacks() {
  CommonVariables::MainApp().glanceAtUserData();
  return PopupManager::showPopup<MenuShopPacksSB>();
}
PopupManager::Request Shops::showBoosters(std::string_view code) {
  return PopupManager::showPopup<MenuShopBoostersSB>(std::string(code));
}
PopupManager::Request Shops::showLives() {
  return PopupManager::showPopup<MenuGetLifeSB>();
}
PopupManager::Request Shops::pushLives() {
  return PopupManager::pushPopup<MenuGetLifeSB>();
}

PopupManager::Request Shops::showSuperDeal(std::string_view promotion) {
  return dealOf(promotion).show();
}
PopupManager::Request Shops::pushSuperDeal(std::string_view promotion) {
  return dealOf(promotion).push();
}
bool Shops::hasSuperDeal(std::string_view promotion, std::string_view place) {
  return dealOf(promotion).isFor(place);
}

bool Shops::tell(Purchase result) {
  if (result == Purchase::TOO_FEW_COINS) showPacks();
  if (result == Purchase::REFUSED) Message::showError("purchase_refused", "purchase_failed_title");
  return result == Purchase::BOUGHT;
}

std::shared_ptr<void> Shops::showCoins() {
  return CoinsBalancePanelSB::getInstance().hold();
}
void Shops::makeRoomForCoins(Node& node) {
  CoinsBalancePanelSB::makeRoom(node);
}
void Shops::spendCoinsOn(const Node& thing) {
  CoinsBalancePanelSB::spendOn(thing);
}
void Shops::earnCoinsFrom(const Node& thing) {
  CoinsBalancePanelSB::earnFrom(thing);
}

void Shops::begin() {
  Run::get<Cashier>();
}

}  // namespace ravelo
