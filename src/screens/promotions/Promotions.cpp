/*
 * Tells PromoManager which promotions exist, how each opens and when it may, and keeps the windows
 * that were opened. PromoManager picks one and calls back into PromoWindows, which either stores
 * the popup's request under its code or, for the friends' promotions, opens an invitation or a
 * picker. The functions at the end reach the one PromoWindows of the run, so begin() must have
 * registered the promotions before showAtLogin() can bring one up.
 */
#include "screens/promotions/Promotions.h"

#include <map>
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
#include "screens/map/MapContainer.h"
#include "screens/promotions/LikePromo.h"
#include "screens/shop/Shops.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {

namespace {

// Shows what was chosen.
class PromoWindows : public Lifetime {
 public:
  void begin() {
    PromoManager::Promos promos{
        window(PromoCodes::LIKE,
               [](bool atOnce) {
                 // At once means shown now; otherwise the dialog is pushed to PopupManager's
                 // queue.
                 return atOnce ? PopupManager::showPopup<LikePromo>() : PopupManager::pushPopup<LikePromo>();
               }),
        forFriends(PromoCodes::INVITE2, [this] { invite(); }),
        forFriends(PromoCodes::SEND_GIFT_LIVES,
                   [this] { pick<MenuSendLivesSB>(Friends::notGiftedFriends()); }),
        forFriends(PromoCodes::ASK_GIFT_LIVES,
                   [this] { pick<MenuAskLivesSB>(Friends::notHelpRequestedFriends()); }),
    };
    for (const auto code : PromoCodes::DEALS) {
      const auto open = [=](bool atOnce) {
        return atOnce ? Shops::showSuperDeal(code) : Shops::pushSuperDeal(code);
      };
      const auto deal = promos.insert(window(code, open)).first;
      // Added after the insertion, because window() sets no condition; for deals the shop decides
      // by code and place.
      deal->second.isConditionsFulfilled = [code](auto place) { return Shops::hasSuperDeal(code, place); };
    }
    PromoManager::initPromos(promos);
    GameFacade::setPlaceListener([this](std::string_view place) {
      PromoManager::setPlace(place);
      // When a level starts, the windows opened from here are closed. The exchange empties the map
      // first, so a close that comes back to _windows can't disturb the loop.
      if (place != GameState::GAME) return;
      for (const auto& [code, window] : std::exchange(_windows, {}))
        window.close();
    });
  }

  // False if it isn't there.
  bool close(std::string_view code) {
    // The entry leaves the map even if its window is already over; that case counts as not there.
    const auto window = _windows.extract(code);
    if (!window || window.mapped().isOver()) return false;
    window.mapped().close();
    return true;
  }

  void showAtLogin() {
    // Removed first and added again only while prices are missing, so a repeated call leaves no
    // second listener.
    Framework::removeEventListener(FwEventType::DEPOSITS_LOADED_AND_UPDATED,
                                   listener(&PromoWindows::showAtLogin));
    if (!DepositsList::loaded())
      return Framework::addEventListener(FwEventType::DEPOSITS_LOADED_AND_UPDATED,
                                         listener(&PromoWindows::showAtLogin));
    // The wheel is tried only on the map and goes first; a promotion comes if it didn't show. If
    // the player has left the map meanwhile, nothing opens.
    if (GameFacade::model()->state() == GameState::LOBBY && !MapHooks::get().tryShowWheel())
      PromoManager::showNextPromo(PromoManager::PLACE_LOGIN);
  }

 private:
  using Entry = PromoManager::Promos::value_type;

  // The map's keys are views, so the code given here must live as long as the run's windows.
  Entry window(std::string_view code, const std::function<PopupManager::Request(bool atOnce)>& open) {
    return {std::string(code),
            {.showPromo = [=, this] { _windows.insert_or_assign(code, open(false)); },
             .showPromoPopup = [=, this] { _windows.insert_or_assign(code, open(true)); },
             .destruct = [=, this] { close(code); }}};
  }

  // Of those for friends, a player meets only one kind in a run.
  Entry forFriends(std::string_view code, const std::function<void()>& show) {
    return {std::string(code),
            {.showPromo =
                 [this, code, show] {
                   // Noted before show(), since the callbacks of invite() and pick() complete
                   // whichever code stands here. From then on the conditions of the other friends'
                   // promotions fail.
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
    // If pick() came here for want of friends, the promotion completed is still the one that was
    // chosen, not INVITE2.
    ViralManager::invite({}, alive([this] { PromoManager::setPromoAsCompleted(_friendsPromo); }));
    showNext();
  }
  template <class Picker>
  void pick(const Friends::Ids& friends) {
    if (friends.empty()) return invite();
    PopupManager::showPopup<Picker>(alive([this] {
      // The next promotion waits for the picker to close, whether or not anything was sent.
      PromoManager::setPromoAsCompleted(_friendsPromo);
    })).whenClosed(alive([] { showNext(); }));
  }
  // There may be room for another one at the same place.
  static void showNext() {
    // The place is read a frame later, when the next promotion is asked for, not when this is
    // called.
    NextFrameEvent([] { PromoManager::showNextPromo(PromoManager::lastPlaceToShow()); });
  }

  std::map<std::string_view, PopupManager::Request> _windows;  // the latest of each
  std::string_view _friendsPromo;
};

}  // namespace

void Promotions::begin() {
  Run::get<PromoWindows>().begin();
}
void Promotions::showAtLogin() {
  Run::get<PromoWindows>().showAtLogin();
}

void Promotions::hideLike() {
  // A closing LikePromo takes the page's button away in onHide; without an open window it has to
  // be done here.
  if (!Run::get<PromoWindows>().close(PromoCodes::LIKE)) LikePromo::hidePageButton();
}

Promotions::Deal Promotions::runningDeal() {
  Deal longest;
  // On a tie the later code in DEALS wins: 300, 500 and 500 seconds give the third.
  for (const auto code : PromoCodes::DEALS)
    if (const int timeLeft = PromoManager::timeLeft(code); timeLeft > 0 && timeLeft >= longest.timeLeft)
      longest = {code, timeLeft};
  return longest;
}

}  // namespace ravelo
