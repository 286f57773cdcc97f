#include "account/player/PlayerName.h"

#include "account/player/FwUserConsts.h"
#include "base/Md5.h"
#include "engine/core/Run.h"
#include "engine/settings/Settings.h"
#include "engine/settings/SettingsMobile.h"
#include "engine/storage/DeviceSettingsManager.h"
#include "platform/http/HttpClient.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

std::string settingOfServer() {
  const std::string setting = "ExternalID", server = Settings::SERVER_FOR_INITIAL_DATA();
  if (server.empty() || server == SettingsMobile::INITIAL_SERVER_RELEASE().toText()) return setting;
  // The one on this machine has another port at every start.
  return setting + "_" + (isOwnMachine(server) ? "own" : md5(server));
}

}  // namespace

std::string PlayerName::get() {
  const auto name = DeviceSettingsManager::getSetting(settingOfServer());
  return name.empty() ? ofDevice() : name;
}

void PlayerName::keep(std::string_view name) {
  DeviceSettingsManager::setSetting(settingOfServer(), name);
}

std::string PlayerName::ofDevice() {
  return Run::device().identity().id() + "|" + std::string(FwUserConsts::GUEST_NETWORK);
}

}  // namespace ravelo
