#pragma once

#include "base/Lifetime.h"

namespace ravelo {

// What the game does whatever is on the screen: when the player comes back to it, when his network, language
// or login changes, and when the network lets it ask for friends.
class ApplicationListeners : public Lifetime {
 public:
  static void addListeners();  // once the player's first account was read

  // If the player allows it: now, or once the network has told what he allows.
  static void loadPermittedFriends();

 private:
  static void loadInvited();
  void onReturn();
  void onLanguageChanged();
  void onProfileLoaded();
  void onLoginFailed();
  void onPermissionsUpdated();
  void onNetworkChanged(const Event& event);
  void onNetworkNotChanged();
  void onChooseBalance();
};

}  // namespace ravelo
