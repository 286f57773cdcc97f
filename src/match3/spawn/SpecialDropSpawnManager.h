#pragma once

#include <span>
#include <vector>

#include "match3/level/LevelConfig.h"
#include "match3/turn/GameCommunicator.h"

namespace ravelo {

class SpawnPointManager;

// The level's schedules of special drops: each counts the accepted swaps, and once its interval is over the
// next drop that leaves the board brings its specials.
class SpecialDropSpawnManager final : public GameListener {
 public:
  SpecialDropSpawnManager(std::span<const SpecialDropAmmunitionData> schedules, SpawnPointManager& spawner);

  void onSuccessfulSwitch(ItemModel& master, ItemModel& slave, ActionStep& step) override;
  void onItemRemoved(ItemModel& item, ActionStep& step) override;

 private:
  struct Schedule {
    SpecialDropAmmunitionData data;
    int counter;
  };
  std::vector<Schedule> _schedules;
  SpawnPointManager& _spawner;
};

}  // namespace ravelo
