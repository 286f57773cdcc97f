#pragma once

#include <functional>
#include <string_view>

#include "base/Lifetime.h"
#include "base/Value.h"
#include "engine/start/MessageBox.h"

namespace ravelo {

// In builds with social login (Settings::FB_ENABLED): asks before the game starts whether the player logs in
// to the social network or goes on as a guest. Who is logged in already is only looked up.
class MobilePreConnectToFacebook : public Lifetime {
 public:
  // Takes the player's network from the auth data. The callback comes once, when it is settled who plays.
  static void enter(std::function<void()> whenSettled);

  // An account was found on the network and on the device: which one does the player keep?
  // {guest: {coins, level ...}, social: the same}
  static void chooseBalance(const Value& balances);

 private:
  void show();
  void logIn();
  void goOnAsGuest();
  void waitFor(std::string_view success, std::string_view failure,
               void (MobilePreConnectToFacebook::*onFailure)());
  void onSettled();
  void stopWaiting();

  std::function<void()> _whenSettled;
  MessageBox _chooser;
};

}  // namespace ravelo
