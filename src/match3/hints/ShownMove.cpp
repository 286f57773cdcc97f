#include "match3/hints/ShownMove.h"

#include <algorithm>
#include <cstdlib>

#include "match3/board/FieldModel.h"
#include "match3/mixes/MixMaker.h"

namespace ravelo {

bool ShownMove::fits(const FieldModel& field) const {
  const auto drop = [&field](FieldCoord coord) -> const ItemModel* {
    return field.activeBoardArea.isCoordinateActive(coord.x, coord.y) ? field.getCell(coord)->item : nullptr;
  };
  const auto isBesideFrom = [this](FieldCoord cell) {
    return std::abs(cell.x - from.x) + std::abs(cell.y - from.y) == 1;
  };
  if (!drop(from) || !drop(to) || !field.canSwap(from, to)) return false;
  if (cells.size() == 2) return MixMaker::getMix(drop(from)->type, drop(to)->type) != MixType::NONE;
  // The moved drop goes where the match has its gap.
  return std::all_of(cells.begin(), cells.end(), [&](FieldCoord cell) {
    return isBesideFrom(cell) || (drop(cell) && drop(cell)->color == drop(from)->color);
  });
}

}  // namespace ravelo
