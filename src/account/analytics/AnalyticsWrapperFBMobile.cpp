#include "account/analytics/AnalyticsWrapperFBMobile.h"

#include "account/analytics/AnalyticsClient.h"
#include "engine/core/Run.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "platform/loop/Device.h"
#include "platform/native/NetworkExtension.h"

namespace ravelo {

namespace {

constexpr std::string_view SERVICE = "app_events";

}  // namespace

AnalyticsWrapperFBMobile::AnalyticsWrapperFBMobile() {
  const bool hasNetwork = Run::device().network();
  if (hasNetwork && !Settings::FB_ANE_INITED())
    Debug::error("FB native extension must be initialized before analytics wrapper!");
}

void AnalyticsWrapperFBMobile::setUserData(const Value& profile) {
  if (!Settings::FB_ANE_INITED()) return;
  if (auto* network = Run::device().network()) return network->setEventUser(idOf(profile["eid"]));
  AnalyticsClient::instance().add(SERVICE, "user", Value::map({{"id", idOf(profile["eid"])}}));
}

void AnalyticsWrapperFBMobile::send(const Value& event) {
  if (!Settings::FB_ANE_INITED()) return;
  auto parameters = event.clone();
  parameters.erase(EVENT_NAME);
  parameters.erase(VALUE_TO_SUM);
  if (auto* network = Run::device().network())
    return network->logEvent(event[EVENT_NAME].toText(), event[VALUE_TO_SUM].toNumber(), parameters);
  AnalyticsClient::instance().add(SERVICE, "event",
                                  Value::map({{"name", event[EVENT_NAME]},
                                              {"value", event[VALUE_TO_SUM].toNumber()},
                                              {"parameters", parameters}}));
}

}  // namespace ravelo
