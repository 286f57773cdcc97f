#include "match3/matching/DropsMatcher.h"

#include "match3/board/FieldModel.h"
#include "match3/damage/DamageChain.h"
#include "match3/matching/ComboMaker.h"
#include "match3/mixes/MixMaker.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

DropsMatcher::DropsMatcher(Match3Logic& level) : _level(level) {}

void DropsMatcher::tick(ActionStep& step, const TriggerDrops&) {
  _level.damage().fireFlyAttack(step);
  _level.damage().activateTimedInStep(step);
  _level.damage().endStep();
}

bool DropsMatcher::canSwapToMix(const ItemModel& master, const ItemModel& slave) const {
  return MixMaker::getMix(master.type, slave.type) != MixType::NONE;
}

bool DropsMatcher::canSwapToCombo(FieldCoord from, FieldCoord to) {
  FieldModel& field = _level.field();
  CellModel &first = *field.getCell(from), &second = *field.getCell(to);
  field.swap(first, second);
  const bool matches = ComboMaker::hasSimpleCombo(field);
  field.swap(first, second);
  return matches;
}

void DropsMatcher::filterCombo(std::vector<DropsComboData>&) {}

}  // namespace ravelo
