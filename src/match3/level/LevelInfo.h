#pragma once

#include <string>
#include <vector>

#include "base/Value.h"

namespace ravelo {

// The level in play as dialogs, reports and rules speak of it: its number, its place on the map and the
// facts of this attempt.
struct LevelInfo {
  LevelInfo() = default;
  explicit LevelInfo(const Value& data);  // a missing key gives 0, false or ""

  Value levelData;   // all that the record was built from; the moves log packs it
  std::string type;  // name of the level's type
  std::vector<int> starPoints;
  int moveLimit = 0;
  int level = 0;
  int location = 0, world = 0;
  int repeat = 0;  // attempts before this one
  std::string version;
  bool useSeeds = false;       // the level's list of seeds may be used
  bool usePlayerHelp = false;  // the level may get easier after many attempts
  bool complete = false;       // won before
  bool lastLevel = false;      // the player's furthest
  bool hardLevel = false;
  // Chosen in the dialog, put on the board at the start. The data hold them when a log is played again.
  std::vector<std::string> startBoosters;
};

}  // namespace ravelo
