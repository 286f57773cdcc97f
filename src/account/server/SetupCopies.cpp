#include "account/server/SetupCopies.h"

#include "account/player/PlayerName.h"
#include "engine/storage/DeviceSettingsManager.h"

namespace ravelo {

void SetupCopies::keep(const Value& answer) {
  if (answer["gameConfig"].isMap()) {
    auto config = answer["gameConfig"].clone();
    for (const char* momentary : {"SERVER_TIME", "MESSAGE_AT_START"})
      config.erase(momentary);
    DeviceSettingsManager::saveGameConfig(config);
  }
  if (answer["gameData"].isMap()) DeviceSettingsManager::saveGameData(answer["gameData"]);
  if (answer["userAuthData"].isMap()) DeviceSettingsManager::saveUserAuthData(answer["userAuthData"]);
}

Value SetupCopies::answer(bool withUserAuthData) {
  auto answer = Value::map({{"gameConfig", DeviceSettingsManager::getGameConfig()},
                            {"gameData", DeviceSettingsManager::getGameData()}});
  if (!withUserAuthData) return answer;
  const auto kept = DeviceSettingsManager::getUserAuthData();
  auto player = kept.isMap() ? kept : Value::map();
  player.set("idExternal", PlayerName::get());
  answer.set("userAuthData", player);
  return answer;
}

}  // namespace ravelo
