#include "engine/settings/SettingsMobile.h"

#include <utility>

#include "engine/core/Run.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/settings/Settings.h"
#include "engine/settings/Versions.h"

namespace ravelo {

void SettingsMobile::initSettings(Value document) {
  Run::get<SettingsMobile>()._settings = std::move(document);
}

Value SettingsMobile::getSetting(std::string_view key) {
  const auto& value = Run::get<SettingsMobile>()._settings[CapabilitiesFW::getVendor()][MODE()][key];
  return value.isMissing() ? Value(nullptr) : value;
}

std::string SettingsMobile::APP_ID_MOBILE() {
  return ApplicationDescriptor::ID;
}
std::string SettingsMobile::MODE() {
  return Settings::getSetting("MOBILE_MODE").toText();
}

Value SettingsMobile::MARKET_URL() {
  return getSetting("MARKET_URL");
}
Value SettingsMobile::STORE_ID_MOBILE() {
  return getSetting("APP_ID_MOBILE");
}
Value SettingsMobile::FB_APP_ID() {
  return getSetting("FB_APP_ID");
}
Value SettingsMobile::GCM_PROJECT_NUMBER() {
  return getSetting("GCM_PROJECT_NUMBER");
}
Value SettingsMobile::GAME_THRIVE_APP_KEY() {
  return getSetting("GAME_THRIVE_APP_KEY");
}
Value SettingsMobile::PUBLIC_KEY() {
  return getSetting("PUBLIC_KEY");
}
Value SettingsMobile::INITIAL_SERVER_RELEASE() {
  return getSetting("INITIAL_SERVER_RELEASE");
}
Value SettingsMobile::INITIAL_SERVER_BETA() {
  return getSetting("INITIAL_SERVER_BETA");
}
Value SettingsMobile::DEPOSITS_PREFIX() {
  return getSetting("DEPOSITS_PREFIX");
}

}  // namespace ravelo
