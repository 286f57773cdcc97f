#include "board/view/FieldBackGround.h"

#include <string>
#include <string_view>

#include "board/effects/BoardEffects.h"
#include "engine/core/Framework.h"
#include "match3/board/FieldModel.h"
#include "match3/level/Portal.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Image.h"
#include "platform/display/Layer.h"

namespace ravelo {

namespace {

constexpr double CLEARING_SECONDS = 0.2;

std::shared_ptr<Image> pictureAt(std::string_view name, Point place) {
  auto image = std::make_shared<Image>(Framework::assetManager().getTexture(name));
  image->alignPivot();
  image->setPosition(place.x, place.y);
  return image;
}

struct Side {
  int x, y;
  std::string_view line;
};
constexpr Side SIDES[] = {{0, -1, "border_line_up"},
                          {1, 0, "border_line_right"},
                          {0, 1, "border_line_down"},
                          {-1, 0, "border_line_left"}};

// The picture ends in the middle of its cell and reaches out over the corner.
struct Corner {
  int x, y;
  std::string_view name;
};
constexpr Corner CORNERS[] = {
    {1, -1, "right_upper"}, {-1, -1, "left_upper"}, {1, 1, "right_low"}, {-1, 1, "left_low"}};

}  // namespace

FieldBackGround::FieldBackGround(const FieldModel& model) {
  const auto isOpen = [&model](int x, int y) {
    const CellModel* cell = model.getCell(x, y);
    return cell && !cell->closed;
  };
  const auto addCorner = [this](std::string_view kind, const Corner& corner, FieldCoord cell) {
    const auto image = pictureAt(std::string(kind).append(corner.name), centerOf(cell));
    image->alignPivot(corner.x > 0 ? HorizontalAlign::LEFT : HorizontalAlign::RIGHT,
                      corner.y > 0 ? VerticalAlign::TOP : VerticalAlign::BOTTOM);
    add(*image);
  };

  for (const CellModel& cell : model.cells()) {
    if (cell.closed) continue;
    const bool isLight = (cell.x + cell.y) % 2 == 0;
    add(*pictureAt(isLight ? "cell_bg_light" : "cell_bg_idle", centerOf({cell.x, cell.y})));
    if (isOpen(cell.x, cell.y + 1)) continue;
    const auto skirt = pictureAt(isLight ? "border_bg_light" : "border_bg_idle",
                                 {cell.x * CELL_SIZE, (cell.y + 1) * CELL_SIZE});
    skirt->setPivot(0, 0);
    add(*skirt);
  }
  for (const CellModel& cell : model.cells()) {
    if (cell.closed) continue;
    for (const Side& side : SIDES) {
      if (isOpen(cell.x + side.x, cell.y + side.y)) continue;
      const auto line = pictureAt(side.line, {});
      const Point center = centerOf({cell.x, cell.y});
      line->setPosition(center.x + side.x * (HALF_CELL_SIZE + line->width() / 2),
                        center.y + side.y * (HALF_CELL_SIZE + line->height() / 2));
      add(*line);
    }
  }
  for (const CellModel& cell : model.cells())
    for (const Corner& corner : CORNERS)
      if (cell.closed && isOpen(cell.x + corner.x, cell.y) && isOpen(cell.x, cell.y + corner.y))
        addCorner("inner_corner_", corner, {cell.x, cell.y});
  for (const CellModel& cell : model.cells())
    for (const Corner& corner : CORNERS)
      if (!cell.closed && !isOpen(cell.x + corner.x, cell.y) && !isOpen(cell.x, cell.y + corner.y) &&
          !isOpen(cell.x + corner.x, cell.y + corner.y))
        addCorner("outer_corner_", corner, {cell.x, cell.y});
}

FieldFlood::FieldFlood(const FieldModel& model) {
  setTouchable(false);
  for (const CellModel& cell : model.cells())
    if (!cell.closed && cell.flooded)
      _tiles[{cell.x, cell.y}] = addChild(pictureAt("cell_bg_dark", centerOf({cell.x, cell.y})));
}

void FieldFlood::drawRowFlood(std::span<const CellData> cells) {
  for (const CellData& cell : cells) {
    const auto found = _tiles.find({cell.x, cell.y});
    const auto tile = found == _tiles.end() ? nullptr : found->second.lock();
    if (!tile) continue;
    _tiles.erase(found);
    Framework::fStarling()
        ->clock()
        .tween(*tile, CLEARING_SECONDS)
        ->to(Property::ALPHA, 0)
        .ownedBy(*tile)
        .onComplete([&node = *tile] { node.removeFromParent(true); });
  }
}

FieldBubbleOut::FieldBubbleOut(std::span<const BubbleSystem> systems) {
  for (const BubbleSystem& system : systems)
    for (const FieldCoord& line : system.saveLineSegment) {
      if (!line.normalX && !line.normalY) continue;
      const Point edge{line.normalX * HALF_CELL_SIZE, line.normalY * HALF_CELL_SIZE};
      addChild(pictureAt(line.normalX ? "save_line_v" : "save_line_h", centerOf(line) + edge));
    }
}

}  // namespace ravelo
