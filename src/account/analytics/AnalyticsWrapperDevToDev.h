#pragma once

#include "account/analytics/AnalyticsWrapperDevToDevMobile.h"

namespace ravelo {

// The analytics service as the game on the web uses it: it wants to know more of the player and his levels.
class AnalyticsWrapperDevToDev : public AnalyticsWrapperDevToDevMobile {
 public:
  AnalyticsWrapperDevToDev();
  void setUserData(const Value& profile) override;
  void sendStartLevel(const LevelRecord& level) override;
  void sendAchievedLevel(const LevelRecord& level) override;
  void sendSpentCredits(const Product& product) override;
};

}  // namespace ravelo
