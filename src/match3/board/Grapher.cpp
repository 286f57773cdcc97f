#include "match3/board/Grapher.h"

#include <algorithm>
#include <limits>

#include "match3/board/FieldModel.h"
#include "match3/level/Portal.h"

namespace ravelo {

Grapher::Grapher(const FieldModel& field) : _field(field) {}

int Grapher::getPathCost(FieldCoord, FieldCoord) const {
  return 0;
}

std::vector<FieldCoord> Grapher::getPath(FieldCoord, FieldCoord) const {
  return {};
}

}  // namespace ravelo
