#pragma once

#include "account/analytics/IAnalyticsWrapper.h"

namespace ravelo {

// The analytics service. It knows players, levels as progressions from start to end, level-ups, payments,
// purchases for coins, and events of the game's own.
class AnalyticsWrapperDevToDevMobile : public IAnalyticsWrapper {
 public:
  void setUserData(const Value& profile) override;
  void sendInstallComplete(const Value& profile) override;
  void sendFirstLoadComplete(int seconds) override;
  void sendFirstSessionComplete(double minutes) override;
  void sendStartLevel(const LevelRecord& level) override;
  void sendOutOfMoves(const LevelRecord& level, const FailData& fail, int preFailCount) override;
  void sendAchievedLevel(const LevelRecord& level) override;
  void sendWinLevel(const LevelRecord& level) override;
  void sendLoseLevel(const LevelRecord& level, const FailData& fail, bool surrender) override;
  void sendBuyDone(const Product& product) override;
  void sendSpentCredits(const Product& product) override;
  void sendUseBooster(const FwUserItem&) override {}  // the end of a level tells how many
};

}  // namespace ravelo
