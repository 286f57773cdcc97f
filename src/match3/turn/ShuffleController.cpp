#include "match3/turn/ShuffleController.h"

#include <vector>

#include "match3/actions/ActionAnimator.h"
#include "match3/actions/ActionDataFactories.h"
#include "match3/board/FieldModel.h"
#include "match3/hints/DropsMoveHelper.h"
#include "match3/level/GameFieldData.h"
#include "match3/matching/ComboMaker.h"
#include "match3/random/SeededRand.h"
#include "match3/turn/EndGameController.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

void ShuffleController::run() {
  std::vector<CellModel*> cells;
  std::vector<ItemModel*> drops;
  std::vector<FieldCoord> from, to;
  _level.field().forEachActiveCell([&](CellModel& cell) {
    if (!cell.isItemOnTop() || !cell.item->traits().simple) return;
    cells.push_back(&cell);
    drops.push_back(cell.item);
    from.push_back(cell.getCoordinate());
  });

  if (!findArrangement(cells, drops)) {
    _level.gdata().shuffleError = true;
    _level.endGame().endGame(EndGameType::END_GAME_NO_POSSIBLES);
    return;
  }
  for (const ItemModel* drop : drops)
    to.push_back(drop->coord());
  ++_level.gdata().shuffle;
  const StepRef step = _level.steps().makeStep();
  ActionDataFactories::makeShuffle(_level.field().activeBoardArea.center(), std::move(from), std::move(to),
                                   *step);
  _level.animator().addAnimationEvent(step);
}

// Each attempt goes on from the arrangement of the last one, and the last one stays.
bool ShuffleController::findArrangement(const std::vector<CellModel*>& cells, std::vector<ItemModel*> drops) {
  for (int attempts = 0, discarded = 0; attempts < MAX_ATTEMPTS && discarded < MAX_DISCARDED;) {
    VectorUtils::shuffle(drops, _random);
    for (std::size_t i = 0; i < cells.size(); ++i)
      _level.field().setItemToCell(*cells[i], *drops[i]);
    if (ComboMaker::hasSimpleCombo(_level.field())) {
      ++discarded;
      continue;
    }
    if (_level.moveHelper().hasPossibleComboOrMix()) return true;
    ++attempts;
  }
  return false;
}

}  // namespace ravelo
