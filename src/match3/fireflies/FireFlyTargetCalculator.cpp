#include "match3/fireflies/FireFlyTargetCalculator.h"

#include <algorithm>

#include "match3/board/FieldModel.h"
#include "match3/modes/GameModeBase.h"
#include "match3/random/SeededRand.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

std::optional<FieldCoord> FireFlyTargetCalculator::calculateTargetForFireFly(
    FieldCoord from, std::span<const FieldCoord> exclude) {
  FieldModel& field = _level.field();
  _candidates.clear();
  field.forEachActiveCell([&](const CellModel& cell) {
    const FieldCoord coord = cell.getCoordinate();
    const bool isFreeBubble = !cell.antimove && cell.item && cell.item->type == ObjectType::BUBBLE;
    if (cell.closed || isFreeBubble || std::find(exclude.begin(), exclude.end(), coord) != exclude.end())
      return;
    _candidates.push_back(coord);
  });
  VectorUtils::shuffle(_candidates, _random);

  GameModeBase& mode = _level.gameMode();
  mode.prepareFireFlyTargets(from);
  std::optional<FieldCoord> best;
  int bestWeight = -1;
  for (const FieldCoord& coord : _candidates) {
    const CellModel& cell = *field.getCell(coord);
    int weight = mode.weighFireFlyTarget(cell);
    if (weight == 0 && !cell.isEmpty()) weight = 1;
    if (weight <= bestWeight) continue;
    best = coord;
    bestWeight = weight;
  }
  return best;
}

}  // namespace ravelo
