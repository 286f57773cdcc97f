#include "match3/mixes/MixMaker.h"

namespace ravelo {

const std::array<DropMix, 17> DROP_MIXES{};

MixType MixMaker::getMix(ObjectType, ObjectType) {
  return MixType::NONE;
}

std::vector<DropsBaseData> MixMaker::getAllMixes(const FieldModel&) {
  return {};
}

bool MixMaker::hasMix(const FieldModel&) {
  return false;
}

void MixMaker::makeMix(TriggerDrops) {}

}  // namespace ravelo
