#include "account/player/PlayerName.h"

#include "account/player/FwUserConsts.h"
#include "account/player/KnownServer.h"
#include "base/Md5.h"
#include "engine/core/Run.h"
#include "engine/settings/Settings.h"
#include "engine/settings/SettingsMobile.h"
#include "engine/storage/DeviceSettingsManager.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

const std::string OF_THE_GAMES_SERVER = "ExternalID";

std::string settingOfServer() {
  const std::string server = Settings::SERVER_FOR_INITIAL_DATA();
  if (server.empty() || server == SettingsMobile::INITIAL_SERVER_RELEASE().toText())
    return OF_THE_GAMES_SERVER;
  const auto known = KnownServer::name();
  return OF_THE_GAMES_SERVER + "_" + (known.empty() ? md5(server) : known);
}

}  // namespace

std::string PlayerName::get() {
  const auto name = DeviceSettingsManager::getSetting(settingOfServer());
  return name.empty() ? ofDevice() : name;
}

void PlayerName::keep(std::string_view name) {
  const auto setting = settingOfServer();
  // The server on this machine has another address at every start. It knows the player by his device, and so
  // leaves no setting behind each time.
  if (setting != OF_THE_GAMES_SERVER && name == get()) return;
  DeviceSettingsManager::setSetting(setting, name);
}

std::string PlayerName::ofDevice() {
  return Run::device().identity().id() + "|" + std::string(FwUserConsts::GUEST_NETWORK);
}

}  // namespace ravelo
