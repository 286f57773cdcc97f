#include "match3/modes/StoneBehavior.h"

#include <algorithm>

#include "match3/board/FieldModel.h"
#include "match3/level/LevelConfig.h"
#include "match3/spawn/SpawnPointManager.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

StoneBehavior::StoneBehavior(Match3Logic& level)
    : _level(level), _spawnRate(std::max(1, level.config().stoneSpawnRate)), _countdown(_spawnRate) {}

void StoneBehavior::onSuccessfulSwitch(ItemModel&, ItemModel&, ActionStep&) {
  _held = false;
  --_countdown;
}

void StoneBehavior::onItemRemoved(ItemModel& item, ActionStep&) {
  if (item.traits().rootType == ObjectType::STONE) {
    _level.spawnPointManager().removeRequestedSpawnsOfType(ObjectType::STONE);
    _held = true;
    return;
  }
  if (_held) return;
  if (_countdown <= 0) {
    _countdown = _spawnRate;
    order(std::min(1, missing(_level.config().maxNumStoneOnScreen)));
  }
  order(missing(_level.config().minNumStoneOnScreen));
}

// Stones on their way count as there.
int StoneBehavior::missing(int wanted) const {
  return wanted - _level.spawnPointManager().getNumberOfItemRequestsOfType(ObjectType::STONE) -
         static_cast<int>(_level.field().getActiveItems(ObjectType::STONE).size());
}

void StoneBehavior::order(int stones) {
  for (int i = 0; i < stones; ++i)
    _level.spawnPointManager().requestItemOnTop({ObjectType::STONE});
}

}  // namespace ravelo
