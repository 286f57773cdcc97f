#pragma once

#include <initializer_list>
#include <string_view>

#include "account/analytics/IAnalyticsWrapper.h"

namespace ravelo {

// The social network's app events: a name, a number that the network sums up, and parameters. Without the
// network's login (Settings::FB_ANE_INITED) there is nobody to tell, and they are dropped.
class AnalyticsWrapperFBMobile : public IAnalyticsWrapper {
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
  void sendUseBooster(const FwUserItem& booster) override;

 private:
  static void send(std::string_view eventName, double valueToSum, std::initializer_list<Value> parameters);
};

}  // namespace ravelo
