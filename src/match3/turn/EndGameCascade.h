#pragma once

#include <functional>

#include "match3/actions/ActionData.h"

namespace ravelo {

class Match3Logic;
class SeededRand;

// The reward of a won level: every special left goes off, and every move left becomes a stripe that does,
// portion by portion, until nothing is left.
class EndGameCascade {
 public:
  EndGameCascade(Match3Logic& level, SeededRand& random) : _level(level), _random(random) {}

  void start(std::function<void()> onComplete);

 private:
  void finish();  // decides what comes next
  void play(ActionRun portion);
  ActionRun blowActivatedInField();
  ActionRun addStripesPortion(int moves);

  Match3Logic& _level;
  SeededRand& _random;
  std::function<void()> _onComplete;
  int _portions = 0;
};

}  // namespace ravelo
