#include "match3/board/FloodManager.h"

#include <utility>

#include "match3/actions/ActionDataFactories.h"
#include "match3/board/FieldModel.h"

namespace ravelo {

void FloodManager::floodRow(ActionStep& step) {
  if (isFloodAllCell()) return;
  std::vector<CellData> cleared;
  for (const FieldCoord& coord : _rows[_cleared++].coordinates) {
    CellModel& cell = *_field.getCell(coord);
    if (cell.closed) continue;
    _field.setFlooded(cell, false);
    cleared.push_back({static_cast<std::int16_t>(cell.x), static_cast<std::int16_t>(cell.y), cell.direction});
  }
  _field.connectCells();
  ActionDataFactories::makeFlood(std::move(cleared), step);
}

}  // namespace ravelo
