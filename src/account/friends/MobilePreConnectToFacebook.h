#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "base/Lifetime.h"

namespace ravelo {

class Container;
class Figure;

// Where players can log in (Settings::FB_ENABLED): asks before the game starts, on the loading screen,
// whether the player logs in to the social network or goes on as a guest. Who is logged in already is only
// looked up.
class MobilePreConnectToFacebook : public Lifetime {
 public:
  // Takes the player's network from the auth data. The callback comes once, when it is settled who plays.
  static void enter(std::function<void()> whenSettled);

 private:
  struct Choice;
  static const Choice LOG_IN, GUEST;

  void onUserId(const Event& event);
  void show();
  void offer();
  void onKey(const Event& event);
  void onSelect(const Choice& choice);
  void waitFor(std::string_view success, std::string_view failure,
               void (MobilePreConnectToFacebook::*onFailure)());
  void leave();
  void finish();

  std::function<void()> _whenSettled;
  std::shared_ptr<Figure> _sign;     // none on a desktop
  std::shared_ptr<Container> _keys;  // what lies over it: the keys, or the wheel of lamps that waits
};

}  // namespace ravelo
