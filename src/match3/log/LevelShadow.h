#pragma once

#include "match3/events/Match3EventDispatcher.h"
#include "match3/log/MovesLog.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

// The level on the screen once more, without pictures. It makes the player's actions at once, so it knows
// what comes of them, up to the last point of a won level, while the screen has only begun to show it.
//
// It shares nothing with that level and may live on another thread.
class LevelShadow {
 public:
  // What the level on the screen was made from, with the seed that it has chosen.
  LevelShadow(const LevelConfig& config, const LevelInfo& info);
  ~LevelShadow();

  void play(const Value& actions);  // the next entries of the moves log
  bool isWon() const;               // and its finale has been played
  Match3Logic& level() { return _level; }

 private:
  class StepByStep;

  Match3EventDispatcher _events;
  MovesLog _movesLog{_events};
  Match3Logic _level;
  StepByStep* _processor;  // of the level
};

}  // namespace ravelo
