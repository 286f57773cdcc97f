#include "match3/level/LevelInfo.h"

namespace ravelo {

LevelInfo::LevelInfo(const Value& data)
    : levelData(data),
      type(data["levelType"].toText()),
      moveLimit(data["movesLimit"].toInt()),
      level(data["level"].toInt()),
      location(data["location"].toInt()),
      world(data["world"].toInt()),
      repeat(data["repeat"].toInt()),
      version(data["version"].toText()),
      useSeeds(data["useSeeds"].toFlag()),
      usePlayerHelp(data["usePlayerHelp"].toFlag()),
      complete(data["complete"].toFlag()),
      lastLevel(data["lastLevel"].toFlag()),
      hardLevel(data["hardLevel"].toFlag()) {
  for (const Value& score : data["starPoints"].items())
    starPoints.push_back(score.toInt());
  for (const Value& booster : data["startBoosters"].items())
    startBoosters.push_back(booster.toText());
}

}  // namespace ravelo
