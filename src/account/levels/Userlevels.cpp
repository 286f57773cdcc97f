#include "account/levels/Userlevels.h"

#include <algorithm>
#include <string>

#include "account/player/FwUser.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/level/GameModelConfig.h"
#include "engine/level/LocationList.h"
#include "engine/log/Debug.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelInfo.h"
#include "platform/assets/AssetManager.h"

namespace ravelo {

namespace {

constexpr std::string_view TEST_LEVEL = "level_0";

// What happened before the first win counts for how hard the level is.
void addAttempt(LevelResult& result, int so_close, int used_boosters, int buyed_moves) {
  if (result.complete) return;
  result.so_close += so_close;
  result.used_boosters += used_boosters;
  result.buyed_moves += buyed_moves;
}

}  // namespace

LevelRecord Userlevels::getLevelById(int level) {
  const Value& entry = CommonVariables::Levels()[std::to_string(level)];
  LevelRecord record{Framework::user().UserLevels[level], level,
                     LocationList::getInstance().getLocation(level), LevelRecord::versionOf(level)};
  record.hardLevel = entry["settings"]["hardLevel"].toFlag();
  return record;
}

void Userlevels::startLevel(int level) {
  auto& results = Framework::user().UserLevels;
  auto result = results[level];
  ++result.repeat;
  if (!result.complete) ++result.try_to_pass;
  results.write(level, result);
}

void Userlevels::winLevel(int level, int score, int star, int so_close, int used_boosters, int buyed_moves) {
  auto& results = Framework::user().UserLevels;
  auto result = results[level];
  result.score = std::max(result.score, score);
  result.star = std::max(result.star, star);
  addAttempt(result, so_close, used_boosters, buyed_moves);
  result.complete = true;
  results.write(level, result);
}

void Userlevels::loseLevel(int level, int so_close, int used_boosters, int buyed_moves) {
  auto& results = Framework::user().UserLevels;
  auto result = results[level];
  addAttempt(result, so_close, used_boosters, buyed_moves);
  results.write(level, result);
}

// The description of a level, stamped with where it stands and how often the player has tried it. The stamps
// stay on the level's table.
Value Userlevels::levelData(int level, int number) {
  auto& user = Framework::user();
  const auto key = std::to_string(level);
  const bool isTest = GameModelConfig::isTestLevel();
  const Value& entry = CommonVariables::Levels()[key];
  Value data = isTest ? Framework::assetManager().getObject(TEST_LEVEL) : entry["settings"];
  if (!data.isMap()) {
    Debug::error("[ERROR] UserLevels. {No have info for level - " + key + "}");
    return {};
  }
  const auto& map = LocationList::getInstance();
  data.set("version", isTest || !entry.has("version") ? Value("000") : entry["version"]);
  data.set("level", number);
  data.set("location", map.getLocation(number));
  data.set("world", map.getWorld(number));
  data.set("useSeeds", true);
  if (!isTest || !data.has("usePlayerHelp")) data.set("usePlayerHelp", true);  // a replay says what was
  if (!isTest && level == user.Level()) data.set("repeat", user.UserLevels[level].try_to_pass);
  return data;
}

std::shared_ptr<LevelInfo> Userlevels::getLevelInfo(int level) {
  auto& last = Run::get<Userlevels>()._lastLevelInfo;
  last = nullptr;
  Value data = levelData(level, level);
  if (data.isMissing()) return nullptr;
  if (GameModelConfig::isTestLevel()) return std::make_shared<LevelInfo>(data);  // nothing leads back to it
  data.set("complete", Framework::user().UserLevels[level].complete);
  data.set("lastLevel", level == Framework::user().Level());
  return last = std::make_shared<LevelInfo>(data);
}

std::shared_ptr<LevelInfo> Userlevels::lastLevelInfo() {
  const auto& last = Run::get<Userlevels>()._lastLevelInfo;
  return last && !GameModelConfig::isTestLevel() ? last : getLevelInfo(Framework::user().LastLevel());
}

std::unique_ptr<LevelConfig> Userlevels::getLevelConfig(int level) {
  const Value data = levelData(level, GameModelConfig::isTestLevel() ? Framework::user().LastLevel() : level);
  return data.isMissing() ? nullptr : LevelConfigFactory::createFromObject(data, GameModelConfig::events());
}

void Userlevels::addLevelToPlayed(int level) {
  ++Run::get<Userlevels>()._played[level];
}

}  // namespace ravelo
