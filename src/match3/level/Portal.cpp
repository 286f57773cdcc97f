#include "match3/level/Portal.h"

#include <algorithm>

namespace ravelo {

void MistFillRow::addCoordinateToRow(FieldCoord coord) {
  if (!removeCoordinate(coord)) coordinates.push_back(coord);
}

bool MistFillRow::removeCoordinate(FieldCoord coord) {
  return std::erase_if(coordinates, [&](const FieldCoord& other) { return other.isSameCell(coord); }) > 0;
}

}  // namespace ravelo
