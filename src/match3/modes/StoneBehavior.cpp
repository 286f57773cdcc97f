#include "match3/modes/StoneBehavior.h"

#include "match3/level/LevelConfig.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

StoneBehavior::StoneBehavior(Match3Logic& level)
    : _level(level), _spawnRate(level.config().stoneSpawnRate), _countdown(_spawnRate) {}
void StoneBehavior::onSuccessfulSwitch(ItemModel&, ItemModel&, ActionStep&) {}
void StoneBehavior::onItemRemoved(ItemModel&, ActionStep&) {}

}  // namespace ravelo
