#include "account/player/KnownServer.h"

#include <algorithm>

#include "base/Md5.h"
#include "engine/settings/Settings.h"
#include "engine/settings/SettingsMobile.h"
#include "engine/storage/DeviceSettingsManager.h"
#include "platform/http/HttpClient.h"

namespace ravelo {

namespace {

constexpr const char* OF_THIS_MACHINE = "LocalServer";
constexpr const char* OF_THE_GAME = "game";  // it may move to another address

bool isKept(const std::string& server) {
  return std::ranges::count(DeviceSettingsManager::servers(), server) > 0;
}

// The one of this machine that was here last. Where the settings are lost, the folder that it has left tells.
std::string lastOne() {
  auto name = DeviceSettingsManager::getSetting(OF_THIS_MACHINE);
  if (!name.empty()) return name;
  for (const auto& server : DeviceSettingsManager::servers()) {
    if (md5(DeviceSettingsManager::getGameConfig(server)["SERVER_ID"].toText()) != server) continue;
    if (!name.empty()) return "";  // nobody knows which
    name = server;
  }
  return name;
}

// The name of this machine's own server if the configuration comes from it, and else "".
std::string nameIn(const Value& configuration) {
  const auto address = Settings::SERVER_FOR_INITIAL_DATA();
  const auto told = configuration["SERVER_ID"].toText();
  return isOwnMachine(address) ? md5(told.empty() ? address : told) : "";
}

}  // namespace

std::string KnownServer::name() {
  const auto address = Settings::SERVER_FOR_INITIAL_DATA();
  const auto name = md5(address);
  if (isOwnMachine(address)) return isKept(name) ? name : lastOne();
  return address == SettingsMobile::INITIAL_SERVER_RELEASE().toText() ? OF_THE_GAME : name;
}

void KnownServer::open() {
  DeviceSettingsManager::openServer(name());
}

bool KnownServer::isAnother(const Value& configuration) {
  const auto told = nameIn(configuration);
  return !told.empty() && !name().empty() && told != name();
}

void KnownServer::meet(const Value& configuration) {
  const auto told = nameIn(configuration);
  if (told.empty() || told == name()) return;
  const bool isOwn = !configuration["SERVER_ID"].toText().empty();
  if (isOwn) DeviceSettingsManager::setSetting(OF_THIS_MACHINE, told);
  DeviceSettingsManager::openServer(told);
}

}  // namespace ravelo
