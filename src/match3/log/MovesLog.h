#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Value.h"
#include "match3/board/FieldCoord.h"
#include "match3/catalogue/ItemColor.h"

namespace ravelo {

class Match3EventDispatcher;
struct GameFieldData;
struct LevelInfo;

// Writes down every level and every action of the player: enough to play a level again. It goes to the
// server with the end of a level, and into error reports.
//
// The run has one for the levels on the screen, which outlives them; a bot's level gets its own.
class MovesLog {
 public:
  explicit MovesLog(Match3EventDispatcher& events) : _events(events) {}

  // Starts the log of a level. Its data is packed only when somebody asks for it.
  void init(std::uint32_t randomSeed, const LevelInfo& info, const GameFieldData& fieldData);

  void pushMove(FieldCoord from, FieldCoord to);
  void pushWrongMove(FieldCoord from, FieldCoord to);
  // from: the first cell of the booster that swaps two drops.
  void pushBooster(std::string_view type, FieldCoord to, const FieldCoord* from = nullptr);

  const Value& actions() const { return _actions; }
  Value log() const;       // the last levels of the run, and the data of the newest
  Value levelLog() const;  // the current level with its data

  // A log to be played again, entry by entry.
  void runLog(const Value& levelLog);
  bool hasNextActionInRunLog() const { return _runLogCurrentAction < _runLog["actions"].size(); }
  Value nextActionFromRunLog();
  void clearRunLog();

  // A level's data as text: binary object, LZMA, Base64. Unpacking pasted text gives null when it is not
  // sound or grows beyond any level.
  static std::string packLevelData(const Value& levelData);
  static Value unpackLevelData(std::string_view packed);

 private:
  static constexpr std::size_t MAX_LEVELS = 50;

  void push(Value entry, std::string_view message);

  Match3EventDispatcher& _events;
  std::vector<Value> _levelsLog;  // oldest first
  Value _actions = Value::list();
  Value _levelData;
  Value _runLog;
  std::size_t _runLogCurrentAction = 0;
};

}  // namespace ravelo
