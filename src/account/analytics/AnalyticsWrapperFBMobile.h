#pragma once

#include "account/analytics/AnalyticsWrapperFB.h"

namespace ravelo {

// The same events, logged by an application itself: by the network's extension, or where there is none by the
// game's server. Until the network is ready (Settings::FB_ANE_INITED) they are dropped.
class AnalyticsWrapperFBMobile : public AnalyticsWrapperFB {
 public:
  AnalyticsWrapperFBMobile();
  void setUserData(const Value& profile) override;

 private:
  void send(const Value& event) override;
};

}  // namespace ravelo
