#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

#include "account/analytics/IAnalyticsWrapper.h"

namespace ravelo {

// The social network's app events: a name, a number that the network sums up, and parameters. On the web the
// page around the game logs them.
class AnalyticsWrapperFB : public IAnalyticsWrapper {
 public:
  void setUserData(const Value&) override {}  // the page knows the player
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

 protected:
  static constexpr std::string_view EVENT_NAME = "eventName", VALUE_TO_SUM = "valueToSum";

  // As the network may know him. A guest's identity is his login, so of that it gets no more than a digest.
  static std::string idOf(const Value& player);

  // Hands an event over: its name and number stand among its parameters.
  virtual void send(const Value& event);

 private:
  void tell(std::string_view eventName, const Value& valueToSum, std::initializer_list<Value> parameters);
};

}  // namespace ravelo
