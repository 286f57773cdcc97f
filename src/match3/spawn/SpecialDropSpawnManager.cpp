#include "match3/spawn/SpecialDropSpawnManager.h"

#include "match3/spawn/SpawnPointManager.h"

namespace ravelo {

SpecialDropSpawnManager::SpecialDropSpawnManager(std::span<const SpecialDropAmmunitionData> schedules,
                                                 SpawnPointManager& spawner)
    : _spawner(spawner) {
  for (const SpecialDropAmmunitionData& data : schedules)
    if (data.spawnInterval > 0) _schedules.push_back({data, data.initialSpawnIntervalCounterValue});
}

void SpecialDropSpawnManager::onSuccessfulSwitch(ItemModel&, ItemModel&, ActionStep&) {
  for (Schedule& schedule : _schedules)
    ++schedule.counter;
}

void SpecialDropSpawnManager::onItemRemoved(ItemModel&, ActionStep&) {
  for (auto& [data, counter] : _schedules) {
    if (counter < data.spawnInterval) continue;
    counter = 0;
    for (int i = 0; i < data.amountPerSpawn; ++i)
      _spawner.requestItemOnTop({data.ammunitionType, 0, ItemColor::BLACK});
  }
}

}  // namespace ravelo
