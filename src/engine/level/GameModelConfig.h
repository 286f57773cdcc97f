#pragma once

#include <cstdint>
#include <memory>

#include "base/Lifetime.h"

namespace ravelo {

class DropsMoveHelper;
class FieldModel;
class FireFlyTargetCalculator;
class GameModeBase;
class Match3EventDispatcher;
class Match3Logic;
class MovesLog;
struct GameFieldData;
struct LevelConfig;
struct LevelInfo;
struct Match3Event;

// The door to the level on the screen, for panels, dialogs and reports.
//
// A level that has ended can still be read until the next one begins: late views ask for its board. Only
// its mode, its description and its move finder are gone at once.
class GameModelConfig : public Lifetime {
 public:
  static constexpr int VISUAL_ROWS = 9, VISUAL_COLUMNS = 9;  // of the window

  GameModelConfig();
  ~GameModelConfig();

  // Both live as long as the run: levels come and go.
  static Match3EventDispatcher& events();
  static MovesLog& movesLog();

  // Makes the level and lets the last one go. Its board is filled by Match3Logic::init.
  static Match3Logic& startLevel(std::unique_ptr<LevelConfig> config, const LevelInfo& info);
  static void endLevel();
  static bool isLoaded();

  // None while no level is loaded.
  static GameModeBase* gameMode();
  static LevelConfig* levelConfig();
  static DropsMoveHelper* moveHelper();
  // None before the first level.
  static Match3Logic* logic();
  static FieldModel* field();
  static GameFieldData* gdata();
  static const LevelInfo* levelInfo();
  static FireFlyTargetCalculator* fireFly();
  static int sizeX();
  static int sizeY();

  // Set by hand, it is the seed of every level from then on. 0: none.
  static std::uint32_t& strongRandomSeed();
  // The level comes from the editor or from a log, not from the map: nothing of it is reported.
  static bool& isTestLevel();

 private:
  void onDebugMessage(const Match3Event& event);

  std::unique_ptr<Match3EventDispatcher> _events;
  std::unique_ptr<MovesLog> _movesLog;
  std::unique_ptr<Match3Logic> _level;
  std::uint32_t _strongRandomSeed = 0;
  bool _isTestLevel = false;
};

}  // namespace ravelo
