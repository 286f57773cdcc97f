#pragma once

#include "base/Value.h"

namespace ravelo {

class FwUserItem;
class Product;
struct LevelRecord;

// How near the player has come to the goal of a level.
struct FailData {
  int total = 0, countCollect = 0;
  double procentCollect = 0;  // of the total, from 0 to 1
  bool soClose = false;
};

// An analytics service, and how it calls what happens in the game. AnalyticsManager tells each of them.
class IAnalyticsWrapper {
 public:
  virtual ~IAnalyticsWrapper() = default;

  virtual void setUserData(const Value& profile) = 0;  // Statistic makes it
  virtual void sendInstallComplete(const Value& profile) = 0;
  virtual void sendFirstLoadComplete(int seconds) = 0;
  virtual void sendFirstSessionComplete(double minutes) = 0;

  virtual void sendStartLevel(const LevelRecord& level) = 0;
  virtual void sendOutOfMoves(const LevelRecord& level, const FailData& fail, int preFailCount) = 0;
  virtual void sendAchievedLevel(const LevelRecord& level) = 0;
  virtual void sendWinLevel(const LevelRecord& level) = 0;
  virtual void sendLoseLevel(const LevelRecord& level, const FailData& fail, bool surrender) = 0;

  virtual void sendBuyDone(const Product& product) = 0;
  virtual void sendSpentCredits(const Product& product) = 0;
  virtual void sendUseBooster(const FwUserItem& booster) = 0;
};

}  // namespace ravelo
