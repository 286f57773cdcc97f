#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/Value.h"
#include "match3/board/FieldCoord.h"
#include "match3/objects/SpecElementVO.h"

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
  // A lost level goes on with so many moves left, and specials that came with them.
  void pushBoughtMoves(int movesLeft, std::span<const SpecElementVO> specials);

  Value log() const;       // the last levels of the run, and the data of the newest
  Value levelLog() const;  // the current level with its data
  // Packs the level's data now, for whoever has time for it. Else the first one waits who asks for them.
  void pack() const;
  Value actions(std::size_t first = 0) const;  // of the current level, from this one on

  // A log to be played again, entry by entry: see MovesReplay.
  void runLog(const Value& levelLog);
  bool hasNextActionInRunLog() const { return _runLogCurrentAction < _runLog["actions"].size(); }
  Value nextActionFromRunLog() { return _runLog["actions"][_runLogCurrentAction++]; }
  void clearRunLog();

  // A level's data as text: binary object, LZMA, Base64. Unpacking pasted text gives null when it is not
  // sound or grows beyond any level.
  static std::string packLevelData(const Value& levelData);
  static Value unpackLevelData(std::string_view packed);

 private:
  enum class ActionKind : std::uint8_t { SWAP, WRONG_SWAP, BOOSTER, BUY_MOVES };
  struct Action {
    ActionKind kind;
    FieldCoord to = {};
    std::optional<FieldCoord> from = {};
    std::string booster = {};
    int movesLeft = 0;
    std::vector<SpecElementVO> specials = {};
  };
  struct Level {
    Value facts;  // of the attempt
    std::vector<Action> actions;
  };

  void push(Action action);
  static Value toValue(const Action& action);
  static Value toValue(std::span<const Action> actions);
  static Value toValue(const Level& level);
  static std::string describe(const Action& action);

  Match3EventDispatcher& _events;
  std::deque<Level> _levels;             // oldest first
  Value _levelData;                      // of the newest
  mutable std::string _packedLevelData;  // once somebody has asked for them
  Value _runLog;
  std::size_t _runLogCurrentAction = 0;
};

}  // namespace ravelo
