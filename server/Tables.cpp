#include "server/Tables.h"

#include <algorithm>
#include <limits>

#include "base/Text.h"

namespace ravelo {

Tables Tables::read(const std::filesystem::path& folder, const std::string& host, const std::string& path) {
  Tables tables{Content::read(folder), readJson(folder / "data/wheel.json"),
                readJson(folder / "data/new_player.json")};

  const std::string builtInHost = tables.gameConfig["HTTP_SERVER"].toText();
  const std::string builtInPath = tables.gameConfig["HTTP_SERVER_PATH"].toText();
  Value config = Value::map();
  for (const auto& [key, value] : tables.gameConfig.entries()) {
    config.set(key, value);
    if (!value.isText()) continue;
    config.set(key, Text::replaceAll(Text::replaceAll(value.text(), builtInHost, host), builtInPath, path));
  }
  config.set("PROTO", "http://");
  tables.gameConfig = config;
  return tables;
}

int Tables::maxLives() const {
  return gameConfig["MAX_LIVES_COUNT"].toInt();
}

std::int64_t Tables::secondsPerLife() const {
  return gameConfig["TIME_REGENERATION_LIFE"].toInt();
}

int Tables::lastPlayableLevel() const {
  int last = 0;
  int locked = std::numeric_limits<int>::max();
  for (const auto& location : gameData["locations"].items()) {
    const int end = location["level_to"].toInt();
    last = std::max(last, end);
    if (location["lock"].toFlag()) locked = std::min(locked, end);
  }
  return std::min(last, locked);
}

int Tables::locationOf(int level) const {
  for (const auto& location : gameData["locations"].items())
    if (location["level_from"].toInt() <= level && level <= location["level_to"].toInt())
      return location["id"].toInt();
  return 0;
}

Value Tables::product(std::string_view code) const {
  for (const auto& [id, product] : products.entries())
    if (product["code"].text() == code) return product;
  return {};
}

Value Tables::booster(std::string_view code) const {
  for (const auto& powerUp : gameData["powerUps"].items())
    if (powerUp["code"].text() == code && powerUp["type"].text() != "prefail") return powerUp;
  return {};
}

}  // namespace ravelo
