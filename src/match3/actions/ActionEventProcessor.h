#pragma once

#include "match3/actions/ActionAnimator.h"

namespace ravelo {

class Match3Logic;

// Makes a played record count: goals, moves and score change now, and the panels hear of it. The goal's event
// comes before the score's.
class ActionEventProcessor {
 public:
  explicit ActionEventProcessor(Match3Logic& level) : _level(level) {}

  void dispatch(const ActionData& record);

 private:
  Match3Logic& _level;
};

// Plays without pictures: every record counts at once. Tests, bots and benchmarks run on it.
class ActionProcessor final : public IActionProcessor {
 public:
  explicit ActionProcessor(Match3Logic& level) : _events(level) {}

  void run(const StepRef& step) override {
    for (const ActionData& record : step->records())
      _events.dispatch(record);
  }

 private:
  ActionEventProcessor _events;
};

}  // namespace ravelo
