#pragma once

#include <string>
#include <string_view>

#include "account/analytics/IAnalyticsWrapper.h"

namespace ravelo {

// The analytics service. It knows players, levels as progressions from start to end, level-ups, payments,
// purchases for coins, and events of the game's own.
class AnalyticsWrapperDevToDevMobile : public IAnalyticsWrapper {
 public:
  AnalyticsWrapperDevToDevMobile() : AnalyticsWrapperDevToDevMobile("analytics", true) {}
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

 protected:
  // The service keeps the game on the web apart. There a lost level just ends.
  AnalyticsWrapperDevToDevMobile(std::string_view service, bool tellsLosses)
      : _service(service), _tellsLosses(tellsLosses) {}

  void add(std::string_view kind, const Value& content) const;
  void addAndFlush(std::string_view kind, const Value& content) const;
  void event(std::string_view name, const Value& parameters) const;
  static std::string locationOf(const LevelRecord& level);  // "L12_003"
  static int fuuuOf(const LevelRecord& level);  // percent: how many tries for each that nearly succeeded

 private:
  const std::string_view _service;
  const bool _tellsLosses;
};

}  // namespace ravelo
