#pragma once

#include <cstddef>
#include <functional>
#include <memory>

#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

class LevelShadow;
class Match3Logic;

// Knows what comes of the player's actions before the screen has shown it: the level's shadow is played on
// the worker.
class Foresight : public Lifetime {
 public:
  using WhenWon = std::function<void(LevelShadow& shadow)>;

  // When the level begins to move.
  Foresight(const Match3Logic& level, WhenWon whenWon);
  ~Foresight();

  // The player may have done something.
  void follow();
  // The level at the end of all that he has done. It takes time only where the worker has had too little.
  LevelShadow& shadow();

 private:
  struct Start;
  void lend(const Value& actions);

  const Match3Logic& _level;
  const std::shared_ptr<const Start> _start;
  const WhenWon _whenWon;
  std::unique_ptr<LevelShadow> _shadow;  // none while the worker has it
  std::size_t _played = 0;               // entries of the moves log
};

}  // namespace ravelo
