#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/Value.h"

namespace ravelo {

class FwUserItem;
class Product;
struct LevelRecord;

// What the player's account and the game server's answers ask of dialogs, sounds and analytics, which stand
// above. Whoever builds such a part fills its hook in at start-up; until then nothing happens.
struct ScreenHooks {
  static ScreenHooks& get();

  // Dialogs.
  std::function<void()> startPopups = [] {};  // goes on with popups that were held back
  std::function<void()> stopPopups = [] {};   // closes them all, and holds back what comes

  // Analytics. Who plays on what is told once a run, and once more for a new account.
  std::function<void(const Value& profile)> setUserData = [](const Value&) {};
  std::function<void(const Value& profile)> sendInstallComplete = [](const Value&) {};
  // A level is told by its result record.
  std::function<void(const LevelRecord& level)> sendStartLevel = [](const LevelRecord&) {};
  std::function<void(const LevelRecord& level)> sendAchievedLevel = [](const LevelRecord&) {};
  std::function<void(const LevelRecord& level)> sendWinLevel = [](const LevelRecord&) {};
  std::function<void(const LevelRecord& level, bool surrender)> sendLoseLevel = [](const LevelRecord&, bool) {
  };
  std::function<void(const Product& product)> sendSpentCredits = [](const Product&) {};
  std::function<void(const FwUserItem& item)> sendUseBooster = [](const FwUserItem&) {};
};

}  // namespace ravelo
