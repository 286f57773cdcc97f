#include "match3/fireflies/FireFlyTargetCalculator.h"

#include "match3/board/FieldModel.h"
#include "match3/modes/GameModeBase.h"
#include "match3/random/SeededRand.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

const CellModel* FireFlyTargetCalculator::calculateTargetForFireFly(FieldCoord from, const CellSet& exclude) {
  _candidates.clear();
  _level.field().forEachActiveCell([&](const CellModel& cell) {
    const bool isFreeBubble = !cell.antimove && cell.item && cell.item->type == ObjectType::BUBBLE;
    if (!cell.closed && !isFreeBubble && !exclude.has(cell.index)) _candidates.push_back(&cell);
  });
  VectorUtils::shuffle(_candidates, _random);

  GameModeBase& mode = _level.gameMode();
  mode.prepareFireFlyTargets(from);
  const CellModel* best = nullptr;
  int bestWeight = -1;
  for (const CellModel* cell : _candidates) {
    int weight = mode.weighFireFlyTarget(*cell);
    if (weight == 0 && !cell->isEmpty()) weight = 1;
    if (weight <= bestWeight) continue;
    best = cell;
    bestWeight = weight;
  }
  return best;
}

}  // namespace ravelo
