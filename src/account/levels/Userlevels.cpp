#include "account/levels/Userlevels.h"

#include <algorithm>
#include <string>

#include "account/levels/LocationList.h"
#include "account/player/FwUser.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/level/GameModelConfig.h"
#include "engine/log/Debug.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelInfo.h"
#include "platform/assets/AssetManager.h"

namespace ravelo {

namespace {

constexpr std::string_view TEST_LEVEL = "level_0";

void add(Value& record, std::string_view counter, int count) {
  record.set(counter, static_cast<double>(record[counter].toInt()) + count);  // it may be the largest one
}

// What happened before the first win counts for how hard the level is.
void addAttempt(Value& record, int so_close, int used_boosters, int buyed_moves) {
  if (record["complete"].toFlag()) return;
  add(record, "so_close", so_close);
  add(record, "used_boosters", used_boosters);
  add(record, "buyed_moves", buyed_moves);
}

}  // namespace

Value Userlevels::getLevelById(int level) {
  const auto key = std::to_string(level);
  Value records = Framework::user().UserLevels();
  Value record = records[key];
  if (!record.isMap()) {
    record = Value::map({{"idLevels", level}, {"loc", LocationList::getInstance().getLocation(level)}});
    for (const auto* counter :
         {"score", "star", "repeat", "try_to_pass", "complete", "so_close", "used_boosters", "buyed_moves"})
      record.set(counter, 0);
    records.set(key, record);
  }
  const Value& entry = CommonVariables::Levels()[key];
  record.set("level", level);
  record.set("version", entry.has("version") ? entry["version"] : Value("000"));
  record.set("hardLevel", entry["settings"]["hardLevel"].toFlag());
  return record;
}

void Userlevels::startLevel(int level) {
  auto record = getLevelById(level);
  add(record, "repeat", 1);
  if (!record["complete"].toFlag()) add(record, "try_to_pass", 1);
}

void Userlevels::winLevel(int level, int score, int star, int so_close, int used_boosters, int buyed_moves) {
  auto record = getLevelById(level);
  record.set("score", std::max(record["score"].toInt(), score));
  record.set("star", std::max(record["star"].toInt(), star));
  addAttempt(record, so_close, used_boosters, buyed_moves);
  record.set("complete", 1);
}

void Userlevels::loseLevel(int level, int so_close, int used_boosters, int buyed_moves) {
  auto record = getLevelById(level);
  addAttempt(record, so_close, used_boosters, buyed_moves);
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
  data.set("usePlayerHelp", true);
  if (!isTest && level == user.Level()) data.set("repeat", getLevelById(level)["try_to_pass"]);
  return data;
}

std::shared_ptr<LevelInfo> Userlevels::getLevelInfo(int level) {
  auto& last = Run::get<Userlevels>()._lastLevelInfo;
  last = nullptr;
  Value data = levelData(level, level);
  if (data.isMissing()) return nullptr;
  if (!GameModelConfig::isTestLevel()) {
    data.set("complete", getLevelById(level)["complete"]);
    data.set("lastLevel", level == Framework::user().Level());
  }
  return last = std::make_shared<LevelInfo>(data);
}

std::shared_ptr<LevelInfo> Userlevels::lastLevelInfo() {
  const auto& last = Run::get<Userlevels>()._lastLevelInfo;
  return last ? last : getLevelInfo(Framework::user().LastLevel());
}

std::unique_ptr<LevelConfig> Userlevels::getLevelConfig(int level) {
  const Value data = levelData(level, GameModelConfig::isTestLevel() ? Framework::user().LastLevel() : level);
  return data.isMissing() ? nullptr : LevelConfigFactory::createFromObject(data, GameModelConfig::events());
}

void Userlevels::addLevelToPlayed(int level) {
  ++Run::get<Userlevels>()._played[level];
}

std::vector<Value> Userlevels::getFriendsByLevel(int lvl, bool my) {
  return my ? std::vector{getLevelById(lvl)} : std::vector<Value>();
}

}  // namespace ravelo
