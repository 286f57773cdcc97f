#include "match3/fireflies/FireFlyTargetCalculator.h"

namespace ravelo {

std::optional<FieldCoord> FireFlyTargetCalculator::calculateTargetForFireFly(FieldCoord,
                                                                             std::span<const FieldCoord>) {
  return std::nullopt;
}

}  // namespace ravelo
