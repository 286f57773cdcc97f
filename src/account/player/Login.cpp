#include "account/player/Login.h"

#include <string>

#include "account/player/FwUser.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/settings/Settings.h"
#include "engine/storage/DeviceSettingsManager.h"
#include "platform/loop/Device.h"

namespace ravelo {

void Login::confirm(const Value& player) {
  auto login = player.isMap() ? player.clone() : Value::map();
  auto name = login["idExternal"].toText();
  const auto bar = name.find('|');
  if (login["network"].toText().empty())
    login.set("network", bar == name.npos ? std::string(FwUserConsts::GUEST_NETWORK) : name.substr(bar + 1));
  if (!name.empty() && bar == name.npos) name += '|' + login["network"].toText();

  auto& user = Framework::user();
  user.isSocialNetworkConnected = login["network"].toText() != FwUserConsts::GUEST_NETWORK;
  if (!name.empty()) user.setExternalID(name);
  login.set("idExternal", user.ExternalID());
  if (const auto key = login["authKey"].toText(); !key.empty()) user.setAuthKey(key);
  Settings::USER_AUTH_DATA() = login;
  DeviceSettingsManager::saveUserAuthData(login);
}

std::string Login::name() {
  const auto name = DeviceSettingsManager::getUserAuthData()["idExternal"].toText();
  return name.find('|') == name.npos ? nameOfDevice() : name;  // nobody has been here yet
}

std::string Login::nameOfDevice() {
  return Run::device().identity().id() + "|" + std::string(FwUserConsts::GUEST_NETWORK);
}

}  // namespace ravelo
