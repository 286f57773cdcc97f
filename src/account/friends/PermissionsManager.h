#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "base/Lifetime.h"

namespace ravelo {

// What the player's network lets the game do. Asks the player for a permission that is missing.
//
//   PermissionsManager::requestPermission("user_friends", alive([this](bool isGranted) { ... }));
class PermissionsManager : public Lifetime {
 public:
  using Callback = std::function<void(bool isGranted)>;

  // One name or more, joined by commas. What is granted already is answered within this call. One request
  // at a time: a new one takes the place of one that nobody has answered.
  static void requestPermission(std::string_view permissions, Callback callback);

 private:
  void onUpdated();

  std::string _permissions;
  Callback _callback;
};

}  // namespace ravelo
