#include "match3/level/Portal.h"

#include <algorithm>

namespace ravelo {

void MistFillRow::addCoordinateToRow(FieldCoord coord) {
  const auto removed =
      std::erase_if(coordinates, [&](const FieldCoord& other) { return other.isSameCell(coord); });
  if (removed == 0) coordinates.push_back(coord);
}

}  // namespace ravelo
