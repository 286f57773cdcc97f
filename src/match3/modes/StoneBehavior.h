#pragma once

#include "match3/turn/GameCommunicator.h"

namespace ravelo {

class Match3Logic;

// Keeps the number of stones in the window between the level's limits.
class StoneBehavior final : public GameListener {
 public:
  explicit StoneBehavior(Match3Logic& level);

  void onSuccessfulSwitch(ItemModel& master, ItemModel& slave, ActionStep& step) override;
  void onItemRemoved(ItemModel& item, ActionStep& step) override;

 private:
  int missing(int wanted) const;
  void order(int stones);

  Match3Logic& _level;
  int _spawnRate, _countdown;
  bool _held = false;  // a stone was destroyed in this move
};

}  // namespace ravelo
