#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Value.h"

namespace ravelo {

// What the player's record, friends and messages ask of parts that stand above them. Whoever builds such a
// part fills its hook in at start-up; until then nothing happens.
//
//   PlayerHooks::get().updateUserData = alive([this] { updateUserData(); });
struct PlayerHooks {
  static PlayerHooks& get();

  // The application object: one call to the game server, and a fresh account from it.
  std::function<void(std::string_view action, const Value& parameters)> callLobby = [](std::string_view,
                                                                                       const Value&) {};
  std::function<void()> updateUserData = [] {};

  // A message for the player, as a text or a token.
  std::function<void(const std::string& text)> showError = [](const std::string&) {};

  // The wheel of fortune reads its part of an account.
  std::function<void(const Value& account)> setWheelInfo = [](const Value&) {};

  // A request over the social network, by the name of its text ("gift_life").
  std::function<void(const std::vector<std::string>& receivers, const std::string& viralType,
                     const std::string& dialog)>
      appRequest = [](const std::vector<std::string>&, const std::string&, const std::string&) {};

  // Analytics: who plays on what, once a run, and the same for a new account.
  std::function<void(const Value& profile)> setUserData = [](const Value&) {};
  std::function<void(const Value& profile)> sendInstallComplete = [](const Value&) {};

  // Tells the game server that a booster was used.
  std::function<void(std::string_view code)> decreaseBoosterCount = [](std::string_view) {};
  // Asks the store for its prices; FwEventType::DEPOSITS_LOADED tells that they are there.
  std::function<void()> updateBillingService;  // without one the catalogue's own prices stand
};

}  // namespace ravelo
