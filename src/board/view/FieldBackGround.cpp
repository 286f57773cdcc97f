#include "board/view/FieldBackGround.h"

#include <string>

#include "board/view/BoardSpace.h"
#include "engine/core/Framework.h"
#include "match3/board/FieldModel.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Image.h"

namespace ravelo {

namespace {

struct Side {
  int x, y;
  std::string_view line;
};
constexpr Side SIDES[] = {{0, -1, "border_line_up"},
                          {1, 0, "border_line_right"},
                          {0, 1, "border_line_down"},
                          {-1, 0, "border_line_left"}};

struct Corner {
  int x, y;
  std::string_view name;
};
constexpr Corner CORNERS[] = {
    {1, -1, "right_upper"}, {-1, -1, "left_upper"}, {1, 1, "right_low"}, {-1, 1, "left_low"}};

// Puts the texture's middle on a point; or the middle of its edge, or its corner, so that it reaches out from
// there towards a side.
void put(Mesh& mesh, std::string_view texture, Point place, int towardsX = 0, int towardsY = 0) {
  constexpr HorizontalAlign COLUMNS[] = {HorizontalAlign::RIGHT, HorizontalAlign::CENTER,
                                         HorizontalAlign::LEFT};
  constexpr VerticalAlign ROWS[] = {VerticalAlign::BOTTOM, VerticalAlign::CENTER, VerticalAlign::TOP};
  Image image(Framework::assetManager().getTexture(texture));
  image.alignPivot(COLUMNS[towardsX + 1], ROWS[towardsY + 1]);
  image.setPosition(place.x, place.y);
  mesh.add(image);
}

}  // namespace

FieldBackGround::FieldBackGround(const FieldModel& model) {
  const auto isOpen = [&model](int x, int y) {
    const CellModel* cell = model.getCell(x, y);
    return cell && !cell->closed;
  };
  for (const CellModel& cell : model.cells()) {
    if (cell.closed) continue;
    const std::string shade = (cell.x + cell.y) % 2 == 0 ? "light" : "idle";
    put(*this, "cell_bg_" + shade, centerOf(cell.getCoordinate()));
    if (!isOpen(cell.x, cell.y + 1))
      put(*this, "border_bg_" + shade, edgeOf(cell.getCoordinate(), 0, 1), 0, 1);
  }
  for (const CellModel& cell : model.cells())
    for (const Side& side : SIDES)
      if (!cell.closed && !isOpen(cell.x + side.x, cell.y + side.y))
        put(*this, side.line, edgeOf(cell.getCoordinate(), side.x, side.y), side.x, side.y);

  const auto putCorners = [&](std::string_view kind, auto isThere) {
    for (const CellModel& cell : model.cells())
      for (const Corner& corner : CORNERS)
        if (isThere(cell, isOpen(cell.x + corner.x, cell.y), isOpen(cell.x, cell.y + corner.y),
                    isOpen(cell.x + corner.x, cell.y + corner.y)))
          put(*this, std::string(kind).append(corner.name), centerOf(cell.getCoordinate()), corner.x,
              corner.y);
  };
  putCorners("inner_corner_", [](const CellModel& cell, bool beside, bool above, bool /*across*/) {
    return cell.closed && beside && above;
  });
  putCorners("outer_corner_", [](const CellModel& cell, bool beside, bool above, bool across) {
    return !cell.closed && !beside && !above && !across;
  });
}

}  // namespace ravelo
