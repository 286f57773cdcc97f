#pragma once

#include <functional>
#include <limits>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "account/promotions/PromoData.h"
#include "base/Lifetime.h"

namespace ravelo {

// Decides which promotion the player sees, where and when:
//
//   PromoManager::showNextPromo(PromoManager::PLACE_LOBBY);
//
// The game server lists the promotions with their rules, again every few minutes, and hears of each one that
// was shown. None comes over a level, none while a limited offer runs, and each rests for a while afterwards.
// What follows a purchase inside a level waits until the player is back on the map.
class PromoManager : public Lifetime {
 public:
  // How the game shows a promotion.
  struct Promo {
    std::function<void()> showPromo;            // when its turn comes
    std::function<void()> showPromoPopup = {};  // in front of all others, if it has a window
    // Besides the server's rules.
    std::function<bool(std::string_view placeToShow)> isConditionsFulfilled = [](auto) { return true; };
    std::function<void()> destruct = [] {};  // the server has taken it off its list
  };
  using Promos = std::map<std::string, Promo, std::less<>>;  // by code

  static constexpr std::string_view PLACE_LOGIN = "login", PLACE_LOBBY = "lobby",
                                    PLACE_ROUND_END = "round_end", PLACE_PURCHASE_FAILED = "purchase_failed",
                                    PLACE_PURCHASE_DISMISSED = "purchase_dismissed",
                                    PLACE_PURCHASE_SUCCESS = "purchase_success";

  // Begins, with all that the game can show. Purchases are places, too: it hears of them by itself.
  static void initPromos(const Promos& promos);
  static void loadPromos();
  static void showPromoPopup(std::string_view promoCode);  // at once, whatever the rules

  // The code of the one that was shown, or "".
  static std::string showNextPromo(std::string_view placeToShow);
  // This one, if its rules allow it at any place. False: they don't.
  static bool showPromo(std::string_view code);
  static const std::string& lastPlaceToShow();  // where one was shown last
  // The player is somewhere else: a new list shows nothing before somebody asks again.
  static void setPlace(std::string_view place);

  // The callback gets the server's answer.
  using Callback = std::function<void(const Value& answer)>;
  static void setPromoAsCompleted(std::string_view promoCode, Callback callback = {});
  static void setPromoDontShowAgain(std::string_view promoCode, Callback callback = {});

  // One that the game can show, with the server's rules for it.
  static constexpr double NEVER = -std::numeric_limits<double>::infinity();
  struct Held {
    Promo promo;
    PromoData data;
    bool isListed = false;  // by the server
    double shown = NEVER;   // in this run; server time
  };
  // Of those that the server lists now. Null if there is none.
  static const Held* getPromoInstanceByCode(std::string_view code);
  static const Held* getPromoInstanceById(int id);
  static bool isPromoActive(std::string_view code) { return getPromoInstanceByCode(code); }
  static bool isPromoExists(std::string_view code) { return isPromoActive(code); }
  static int timeLeft(std::string_view promoCode);  // seconds of a limited offer; 0 if it doesn't run

  // The promotions whose banners are up, by code. No screen has room for banners so far.
  static const std::vector<std::string>& eventBanners();

 private:
  void updatePromos();
  std::string showPromoFor(std::string_view placeToShow);
  std::string choose(std::string_view placeToShow);
  bool mayShow(const Held& held, std::string_view placeToShow) const;
  void show(Held& held);
  static void report(std::string_view action, std::string_view promoCode, Callback callback = {});

  std::map<std::string, Held, std::less<>> _promos;
  std::vector<std::string> _eventBanners;
  std::string _place, _lastPlaceToShow;
  std::string _purchase;  // the place of the last one inside a level
};

}  // namespace ravelo
