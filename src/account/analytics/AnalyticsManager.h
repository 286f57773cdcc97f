#pragma once

#include <memory>
#include <vector>

#include "account/analytics/IAnalyticsWrapper.h"

namespace ravelo {

// Tells the analytics services what happens in the game: one call for each thing, from where it happens.
//
//   AnalyticsManager::sendUseBooster(*booster);
//
// Nobody waits for the services. What administrators and testers do in the real game is told to none.
class AnalyticsManager {
 public:
  AnalyticsManager();
  // One more service hears all that follows.
  static void addListener(std::unique_ptr<IAnalyticsWrapper> service);

  // Who plays on what: once a run, and once more for a new account.
  static void sendUserInitialData();
  static void setUserData(const Value& profile);
  static void sendInstallComplete(const Value& profile);

  // Levels. The record already counts what is told.
  static void sendStartLevel(const LevelRecord& level);
  static void sendFirstLoadComplete();  // at every start of a level: a new player's first one counts
  // The player may buy moves, for the first or a later time in this level.
  static void sendOutOfMoves(const LevelRecord& level, int preFailCount);
  static void sendAchievedLevel(const LevelRecord& level);  // the furthest was won; sendWinLevel follows
  static void sendWinLevel(const LevelRecord& level);
  static void sendLoseLevel(const LevelRecord& level, bool surrender);

  static void sendBuyDone(const Product& product);       // for money
  static void sendSpentCredits(const Product& product);  // for coins
  static void sendUseBooster(const FwUserItem& booster);

 private:
  template <class Report>
  static void tell(const Report& report);
  static void sendFirstSessionComplete();

  std::vector<std::unique_ptr<IAnalyticsWrapper>> _listeners;
  bool _initialDataSended = false, _firstLoadSend = false, _firstSessionSend = false;
  int _firstLoadTimeSec = 0;
};

}  // namespace ravelo
