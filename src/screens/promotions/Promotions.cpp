#include "screens/promotions/Promotions.h"

#include <optional>
#include <string>

#include "account/friends/Friends.h"
#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "account/friends/ViralManager.h"
#include "account/promotions/PromoCodes.h"
#include "account/promotions/PromoManager.h"
#include "account/shop/DepositsList.h"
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
#include "screens/shop/Shops.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {

namespace {

// Shows what was chosen.
class PromoWindows : public Lifetime {
 public:
  void begin() {
    PromoManager::initPromos({
        superDeal(PromoCodes::SUPER_DEAL),
        superDeal(PromoCodes::SUPER_DEAL2),
        forFriends(PromoCodes::INVITE2, {}),
        forFriends(PromoCodes::SEND_GIFT_LIVES,
                   [this] { pick<MenuSendLivesSB>(Friends::notGiftedFriends()); }),
        forFriends(PromoCodes::ASK_GIFT_LIVES,
                   [this] { pick<MenuAskLivesSB>(Friends::notHelpRequestedFriends()); }),
    });
    GameFacade::setPlaceListener([this](std::string_view place) {
      PromoManager::setPlace(place);
      if (place == GameState::GAME) close();
    });
  }

  void showAtLogin() {
    Framework::removeEventListener(FwEventType::DEPOSITS_LOADED_AND_UPDATED,
                                   listener(&PromoWindows::showAtLogin));
    if (!DepositsList::loaded())
      return Framework::addEventListener(FwEventType::DEPOSITS_LOADED_AND_UPDATED,
                                         listener(&PromoWindows::showAtLogin));
    if (GameFacade::model()->state() == GameState::LOBBY && !MapHooks::get().tryShowWheel())
      PromoManager::showNextPromo(PromoManager::PLACE_LOGIN);
  }

 private:
  using Entry = PromoManager::Promos::value_type;

  Entry superDeal(std::string_view code) {
    return {
        std::string(code),
        {.showPromo =
             [this, code] {
               _window = Shops::pushSuperDeal(code, [code] { return PromoManager::timeLeft(code); });
             },
         .isConditionsFulfilled = [code](std::string_view place) { return Shops::hasSuperDeal(code, place); },
         .destruct = [this] { close(); }}};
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
                 [this, code](std::string_view) {
                   return Settings::FB_ENABLED() && (_friendsPromo.empty() || _friendsPromo == code) &&
                          Friends::friendsLoaded() && !Friends::allFriends().empty();
                 }}};
  }
  void invite() {
    ViralManager::invite({}, alive([this] { PromoManager::setPromoAsCompleted(_friendsPromo); }));
    showNext();
  }
  template <class Picker>
  void pick(const Friends::Ids& friends) {
    if (friends.empty()) return invite();
    SocialNetwork::addEventListener(SocialNetworkEvents::APP_REQUESTS_SUCCESS,
                                    listener(&PromoWindows::onSent));
    PopupManager::showPopup<Picker>().whenClosed(alive([this] { showNext(); }));
  }
  void onSent() {
    SocialNetwork::removeEventListener(SocialNetworkEvents::APP_REQUESTS_SUCCESS,
                                       listener(&PromoWindows::onSent));
    PromoManager::setPromoAsCompleted(_friendsPromo);
  }
  // There may be room for another one at the same place.
  static void showNext() {
    NextFrameEvent([] { PromoManager::showNextPromo(PromoManager::lastPlaceToShow()); });
  }

  void close() {
    if (const auto window = std::exchange(_window, {})) window->close();
  }

  std::optional<PopupManager::Request> _window;  // of the latest deal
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

Promotions::Deal Promotions::runningDeal() {
  const Deal first{PromoCodes::SUPER_DEAL, PromoManager::timeLeft(PromoCodes::SUPER_DEAL)};
  const Deal second{PromoCodes::SUPER_DEAL2, PromoManager::timeLeft(PromoCodes::SUPER_DEAL2)};
  if (first.timeLeft > second.timeLeft) return first;
  return second.timeLeft > 0 ? second : Deal{};
}

}  // namespace ravelo
