#pragma once

#include "account/analytics/AnalyticsWrapperFB.h"

namespace ravelo {

// The same events, logged by an application itself. Without the network's login (Settings::FB_ANE_INITED)
// there is nobody to tell, and they are dropped.
class AnalyticsWrapperFBMobile : public AnalyticsWrapperFB {
 public:
  AnalyticsWrapperFBMobile();
  void setUserData(const Value& profile) override;

 private:
  void send(const Value& event) override;
};

}  // namespace ravelo
