#include "account/server/SetupCopies.h"

#include <string>
#include <string_view>

#include "account/player/Login.h"
#include "base/Md5.h"
#include "embedded/gamedata_amf.h"
#include "engine/storage/DeviceSettingsManager.h"

namespace ravelo {

namespace {

constexpr const char* GAME = "COPY_FOR_GAME";  // by its tables

std::string thisGame() {
  return md5(embedded::gamedata_amf);
}

Value marked(const Value& content) {
  auto copy = Value::map({{GAME, thisGame()}});
  for (const auto& [name, value] : content.entries())
    copy.set(name, value);
  return copy;
}

void add(Value answer, std::string_view name, Value copy) {
  if (copy[GAME].toText() != thisGame()) return;
  copy.erase(GAME);
  answer.set(name, copy);
}

}  // namespace

void SetupCopies::keep(const Value& answer) {
  if (answer["gameConfig"].isMap()) {
    auto config = marked(answer["gameConfig"]);
    for (const char* momentary : {"SERVER_TIME", "MESSAGE_AT_START"})
      config.erase(momentary);
    DeviceSettingsManager::saveGameConfig(config);
  }
  if (answer["gameData"].isMap()) DeviceSettingsManager::saveGameData(marked(answer["gameData"]));
}

Value SetupCopies::answer(bool withUserData, bool withUserAuthData) {
  auto answer = Value::map();
  add(answer, "gameConfig", DeviceSettingsManager::getGameConfig());
  add(answer, "gameData", DeviceSettingsManager::getGameData());
  if (withUserData) answer.set("userData", Value::map({{"account", Value::map()}}));
  if (!withUserAuthData) return answer;
  const auto kept = DeviceSettingsManager::getUserAuthData();
  auto player = kept.isMap() ? kept : Value::map();
  player.set("idExternal", Login::name());
  if (player["authKey"].toText().empty()) player.set("authKey", "initial");
  answer.set("userAuthData", player);
  return answer;
}

}  // namespace ravelo
