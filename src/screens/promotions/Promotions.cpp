#include "screens/promotions/Promotions.h"

#include <map>
#include <optional>
#include <string>
#include <utility>

#include "account/billing/DepositsList.h"
#include "account/friends/Friends.h"
#include "account/friends/ViralManager.h"
#include "account/promotions/PromoCodes.h"
#include "account/promotions/PromoManager.h"
#include "base/EventDispatcher.h"
#include "engine/core/Framework.h"
#include "engine/core/GameFacade.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/events/GameState.h"
#include "engine/events/NextFrameEvent.h"
#include "engine/settings/Settings.h"
#include "screens/friends/FriendPickers.h"
#include "screens/map/MapScreen.h"
#include "screens/promotions/LikePromo.h"
#include "screens/shop/Shops.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {

namespace {

// Behind a letter or a shop an offer would wait unseen while its time runs, and then come as a surprise. A
// purchase is different: its message is part of what the offer follows. While the avatar walks none can open.
bool mayOpen(std::string_view place) {
  return !PopupManager::isMovedAvatarOnMapToTarget() &&
         (place.starts_with("purchase_") || !PopupManager::isNowPopupDisplayed());
}

// Shows what was chosen.
class PromoWindows : public Lifetime {
 public:
  void begin() {
    PromoManager::Promos promos{
        {std::string(PromoCodes::LIKE),
         {.showPromo = [this] { _like = PopupManager::pushPopup<LikePromo>(); },
          .isConditionsFulfilled = [](std::string_view) { return true; },
          .destruct = [this] { closeLike(); }}},
        forFriends(PromoCodes::INVITE2, {}),
        forFriends(PromoCodes::SEND_GIFT_LIVES,
                   [this] { pick<MenuSendLivesSB>(Friends::notGiftedFriends()); }),
        forFriends(PromoCodes::ASK_GIFT_LIVES,
                   [this] { pick<MenuAskLivesSB>(Friends::notHelpRequestedFriends()); }),
    };
    for (const auto code : PromoCodes::DEALS)
      promos.insert(deal(code));
    // The free turn of the wheel comes before anything that costs.
    PromoManager::initPromos(
        promos, [] { return !PopupManager::isNowPopupDisplayed() && MapHooks::get().tryShowWheel(); });
    GameFacade::setPlaceListener([this](std::string_view place) {
      PromoManager::setPlace(place);
      if (place != GameState::GAME) return;
      for (const auto& [code, window] : std::exchange(_deals, {}))
        window.close();
    });
  }

  // False if it isn't there.
  bool closeLike() {
    const auto like = std::exchange(_like, std::nullopt);
    if (!like || like->isOver()) return false;
    like->close();
    return true;
  }

  void showAtLogin() {
    Framework::removeEventListener(FwEventType::DEPOSITS_LOADED_AND_UPDATED,
                                   listener(&PromoWindows::showAtLogin));
    if (!DepositsList::loaded())
      return Framework::addEventListener(FwEventType::DEPOSITS_LOADED_AND_UPDATED,
                                         listener(&PromoWindows::showAtLogin));
    if (GameFacade::model()->state() == GameState::LOBBY && mayOpen(PromoManager::PLACE_LOGIN) &&
        !MapHooks::get().tryShowWheel())
      PromoManager::showNextPromo(PromoManager::PLACE_LOGIN);
  }

 private:
  using Entry = PromoManager::Promos::value_type;

  Entry deal(std::string_view code) {
    return {
        std::string(code),
        {.showPromo =
             [this, code] {
               _deals.insert_or_assign(
                   code, Shops::pushSuperDeal(code, [code] { return PromoManager::timeLeft(code); }));
             },
         .isConditionsFulfilled =
             [code](std::string_view place) { return mayOpen(place) && Shops::hasSuperDeal(code, place); },
         .destruct =
             [this, code] {
               if (const auto deal = _deals.extract(code)) deal.mapped().close();
             }}};
  }

  // Of those for friends, a player meets only one kind in a run.
  Entry forFriends(std::string_view code, std::function<void()> show) {
    if (!show) show = [this] { invite(); };
    return {std::string(code),
            {.showPromo =
                 [this, code, show] {
                   _friendsPromo = code;
                   show();
                 },
             .isConditionsFulfilled =
                 [this, code](std::string_view place) {
                   return mayOpen(place) && Settings::FB_ENABLED() &&
                          (_friendsPromo.empty() || _friendsPromo == code) && Friends::friendsLoaded() &&
                          !Friends::allFriends().empty();
                 }}};
  }
  void invite() {
    ViralManager::invite({}, alive([this] { PromoManager::setPromoAsCompleted(_friendsPromo); }));
    showNext();
  }
  template <class Picker>
  void pick(const Friends::Ids& friends) {
    if (friends.empty()) return invite();
    PopupManager::showPopup<Picker>(alive([this] {
      PromoManager::setPromoAsCompleted(_friendsPromo);
    })).whenClosed(alive([] { showNext(); }));
  }
  // There may be room for another one at the same place.
  static void showNext() {
    NextFrameEvent([] { PromoManager::showNextPromo(PromoManager::lastPlaceToShow()); });
  }

  std::map<std::string_view, PopupManager::Request> _deals;  // the latest window of each
  std::optional<PopupManager::Request> _like;
  std::string_view _friendsPromo;
};

}  // namespace

void Promotions::begin() {
  Run::get<PromoWindows>().begin();
}
void Promotions::showAtLogin() {
  Run::get<PromoWindows>().showAtLogin();
}
void Promotions::showOnMap() {
  PromoManager::showNextPromo(PromoManager::PLACE_LOBBY);
}
void Promotions::showAfterLoss() {
  PromoManager::showNextPromo(PromoManager::PLACE_ROUND_END);
}

void Promotions::hideLike() {
  if (!Run::get<PromoWindows>().closeLike()) LikePromo::hidePageButton();
}

Promotions::Deal Promotions::runningDeal() {
  Deal longest;
  for (const auto code : PromoCodes::DEALS)
    if (const int timeLeft = PromoManager::timeLeft(code); timeLeft > 0 && timeLeft >= longest.timeLeft)
      longest = {code, timeLeft};
  return longest;
}

}  // namespace ravelo
