#include "board/view/FieldFlood.h"

#include "board/effects/Pictures.h"
#include "board/view/BoardSpace.h"
#include "match3/board/FieldModel.h"

namespace ravelo {

FieldFlood::FieldFlood(const FieldModel& model) {
  setTouchable(false);
  for (const CellModel& cell : model.cells())
    if (!cell.closed && cell.flooded)
      _tiles[{cell.x, cell.y}] = Pictures::put(*this, "cell_bg_dark", centerOf(cell.getCoordinate()));
}

void FieldFlood::drawRowFlood(std::span<const CellData> cells) {
  constexpr double SECONDS = 0.2;
  for (const CellData& cell : cells) {
    const auto cleared = _tiles.extract({cell.x, cell.y});
    if (cleared.empty()) continue;
    Node& tile = *cleared.mapped();
    Pictures::frames().tween(tile, SECONDS)->to(Property::ALPHA, 0).ownedBy(tile).onComplete([&tile] {
      tile.removeFromParent(true);
    });
  }
}

}  // namespace ravelo
