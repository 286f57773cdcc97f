#include "account/player/KnownServer.h"

#include "base/Md5.h"
#include "engine/settings/Settings.h"
#include "engine/settings/SettingsMobile.h"
#include "engine/storage/DeviceSettingsManager.h"
#include "platform/http/HttpClient.h"

namespace ravelo {

namespace {

constexpr const char* OF_THIS_MACHINE = "LocalServer";
constexpr const char* OF_THE_GAME = "game";  // it may move to another address

// "" of one that is known by its address.
std::string nameIn(const Value& configuration) {
  const auto told = configuration["SERVER_ID"].toText();
  return told.empty() || !isOwnMachine(Settings::SERVER_FOR_INITIAL_DATA()) ? "" : md5(told);
}

}  // namespace

std::string KnownServer::name() {
  const auto address = Settings::SERVER_FOR_INITIAL_DATA();
  if (isOwnMachine(address)) return DeviceSettingsManager::getSetting(OF_THIS_MACHINE);
  return address == SettingsMobile::INITIAL_SERVER_RELEASE().toText() ? OF_THE_GAME : md5(address);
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
  DeviceSettingsManager::setSetting(OF_THIS_MACHINE, told);
  open();
}

}  // namespace ravelo
