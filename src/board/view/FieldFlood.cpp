#include "board/view/FieldFlood.h"

#include <cmath>
#include <numbers>
#include <string_view>

#include "base/MathUtils.h"
#include "board/effects/Pictures.h"
#include "board/view/BoardSpace.h"
#include "engine/core/Framework.h"
#include "match3/board/FieldModel.h"
#include "platform/time/FrameClock.h"

namespace ravelo {

namespace {

constexpr std::string_view MIST = "cell_bg_dark";

// Where the mist lifts, a few shreds drift apart.
void puff(Container& layer, Point center) {
  constexpr int SHREDS = 3;
  constexpr double SECONDS = 0.6, WAY = 40;
  for (int i = 0; i < SHREDS; ++i) {
    const double angle = -std::numbers::pi * (i + MathUtils::random()) / SHREDS;  // upwards
    const auto shred = Pictures::put(layer, MIST, center);
    frames()
        .tween(*shred, SECONDS, Ease::OUT)
        ->from(Property::ALPHA, 0.7, 0)
        .from(Property::SCALE, 0.7, 0.4)
        .to(Property::X, center.x + WAY * std::cos(angle))
        .to(Property::Y, center.y + WAY * std::sin(angle))
        .ownedBy(*shred)
        .onComplete([&node = *shred] { node.removeFromParent(true); });
  }
}

}  // namespace

FieldFlood::FieldFlood(const FieldModel& model) {
  constexpr double WAY = 3, SECONDS = 2.5;
  setTouchable(false);
  for (const CellModel& cell : model.cells())
    if (!cell.closed && cell.flooded)
      _tiles[{cell.x, cell.y}] = Pictures::put(*this, MIST, centerOf(cell.getCoordinate()));
  if (!_tiles.empty())
    frames().tween(*this, SECONDS, Ease::IN_OUT)->to(Property::Y, WAY).repeat(0, true).ownedBy(*this);
}

void FieldFlood::drawRowFlood(std::span<const CellData> cells) {
  constexpr double SECONDS = 0.2;
  for (const CellData& cell : cells) {
    const auto cleared = _tiles.extract({cell.x, cell.y});
    if (cleared.empty()) continue;
    Node& tile = *cleared.mapped();
    puff(*this, {tile.x(), tile.y()});
    frames().tween(tile, SECONDS)->to(Property::ALPHA, 0).ownedBy(tile).onComplete([&tile] {
      tile.removeFromParent(true);
    });
  }
}

}  // namespace ravelo
