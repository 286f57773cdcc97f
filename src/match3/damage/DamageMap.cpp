#include "match3/damage/DamageMap.h"

namespace ravelo {

void DamageMap::create(DamageMapKind, const DamageMapData&, FieldModel&, DamagePull&) {
  targets.clear();
  type = DamageType::DESTRUCTION;
  color = masterColor = toColor = ItemColor::NONE;
  matchingTarget = nullptr;
}

}  // namespace ravelo
