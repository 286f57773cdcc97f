#pragma once

#include <functional>

#include "base/Lifetime.h"

namespace ravelo {

// How a game that goes on without a connection (Settings::OFFLINE_BEHAVIOUR) comes to its player's account:
// from the server if there is one, and else the player's record on the device will do. Whom the server
// doesn't know yet, it gets to know as soon as it can be reached.
class OfflineStart : public Lifetime {
 public:
  // `goOn` comes once, when all is there that there will be.
  void begin(std::function<void()> goOn);

 private:
  void askForSettings();
  void onSettingsLoaded();
  void finish();
  void tryToRegisterUser();

  std::function<void()> _goOn;
  bool _hasAsked = false;
};

}  // namespace ravelo
