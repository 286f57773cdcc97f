/*
 * Walks a list of empty cells, moves one ready drop into each and appends the cell it has left, so
 * that a whole column can move down by one cell in a single call.
 */
#include "match3/physics/ItemFaller.h"

#include <array>

#include "match3/actions/ActionDataFactories.h"
#include "match3/board/FieldModel.h"
#include "match3/random/SeededRand.h"

namespace ravelo {

void ItemFaller::makeItemsFall(ActionStep& step) {
  _emptyCells.clear();
  _field.vacant().forEachWithout(_field.moving(),
                                 [this](int cell) { _emptyCells.push_back(&_field.cellAt(cell)); });
  for (std::size_t i = 0; i < _emptyCells.size(); ++i) {
    std::array<CellModel*, 7> ready;
    std::uint32_t count = 0;
    for (CellModel* feeder : _emptyCells[i]->getTilesLeadingToSelfByFall())
      if (feeder->isEnabledForMoveFrom()) ready[count++] = feeder;
    if (count == 0) continue;

    // A single candidate takes no draw; drawing here as well would shift every later random
    // decision of the level.
    CellModel& from = *ready[count == 1 ? 0 : _random.nextInt(count)];
    const auto key = from.portalIn() ? DropActionType::MOVE_PORTAL : DropActionType::MOVE_VERTICAL;
    _field.moveDrop(from, *_emptyCells[i]);
    ActionDataFactories::makeMove(from, *_emptyCells[i], _field, key, step);
    _emptyCells.push_back(&from);
  }
}

}  // namespace ravelo
