#pragma once

#include <map>
#include <memory>
#include <string>

#include "account/player/LevelResults.h"
#include "base/Value.h"

namespace ravelo {

struct LevelConfig;
struct LevelInfo;

// The player's results, level by level, and the levels of the game data made ready for play.
class Userlevels {
 public:
  static LevelRecord getLevelById(int level);  // all zeros for a level that was never played

  static void startLevel(int level);
  static void winLevel(int level, int score, int star, int so_close, int used_boosters, int buyed_moves);
  static void loseLevel(int level, int so_close, int used_boosters, int buyed_moves);

  // None, and a line in the log, if the game data lack the level. Dialogs write the start boosters that were
  // chosen into the info, and the level's start reads them there.
  static std::shared_ptr<LevelInfo> getLevelInfo(int level);
  static std::shared_ptr<LevelInfo> lastLevelInfo();  // the one last made, or that of the last level chosen
  static std::unique_ptr<LevelConfig> getLevelConfig(int level);

  static void addLevelToPlayed(int level);  // in this run

 private:
  static Value levelData(int level, int number);

  std::shared_ptr<LevelInfo> _lastLevelInfo;
  std::map<int, int> _played;
};

}  // namespace ravelo
