#pragma once

#include <vector>

#include "match3/damage/Damage.h"
#include "match3/damage/DamageMapKind.h"

namespace ravelo {

class FieldModel;

// What one hit reaches, in the order in which it is hit.
//
// Each kind of map covers some cells of the window. In every cell that has not been hit in this step it
// takes objects from the top of the stack down to the first one that stops it, and marks the cell as hit.
// Building a map therefore claims cells, and the order of building is part of the rules. Borrow maps from a
// Pool: their lists keep their memory.
class DamageMap {
 public:
  void create(DamageMapKind kind, const DamageMapData& data, FieldModel& field, DamagePull& damagePull);

  std::vector<BaseModel*> targets;
  DamageType type = DamageType::DESTRUCTION;
  ItemColor color = ItemColor::NONE;        // of the blast on the screen
  ItemColor masterColor = ItemColor::NONE;  // of whoever hits; transformed targets take it
};

// Points for what a hit destroys. Ask before the hit: whoever has one life left will be destroyed.
namespace ScoreCalculator {
int activate(const std::vector<BaseModel*>& targets);
int doubleDamage(const std::vector<BaseModel*>& targets);
}  // namespace ScoreCalculator

}  // namespace ravelo
