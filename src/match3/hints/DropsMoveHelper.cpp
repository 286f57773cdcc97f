#include "match3/hints/DropsMoveHelper.h"

#include "match3/matching/ComboMaker.h"
#include "match3/mixes/MixMaker.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

bool DropsMoveHelper::hasPossibleComboOrMix() {
  return ComboMaker::hasPossibleCombo(_level.field()) || MixMaker::hasMix(_level.field());
}

std::vector<DropsBaseData> DropsMoveHelper::getAllPossibleMove() const {
  return {};
}

std::optional<DropsBaseData> DropsMoveHelper::getBestPossibleMove() const {
  return std::nullopt;
}

void DropsMoveHelper::getLegalSwaps(std::vector<DropsBaseData>& swaps) const {
  swaps.clear();
}

}  // namespace ravelo
