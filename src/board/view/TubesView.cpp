#include "board/view/TubesView.h"

#include <numbers>
#include <string_view>

#include "board/effects/Pictures.h"
#include "board/view/BoardSpace.h"
#include "engine/log/Debug.h"
#include "match3/level/Portal.h"

namespace ravelo {

namespace {

void add(Container& layer, std::string_view texture, FieldCoord cell, int quarterTurns = 0) {
  Pictures::put(layer, texture, centerOf(cell))->setRotation(quarterTurns * std::numbers::pi / 2);
}

FieldCoord wayTo(FieldCoord to, FieldCoord from) {
  return {to.x - from.x, to.y - from.y};
}
int squareOf(FieldCoord way) {
  return way.x * way.x + way.y * way.y;
}

// Clockwise from the right.
int quarterOf(FieldCoord way) {
  if (way.x != 0) return way.x > 0 ? 0 : 2;
  return way.y > 0 ? 1 : 3;
}

void addPipe(const PortalTube& tube, std::size_t i, Container& pipes) {
  const FieldCoord cell = tube.segments[i];
  const FieldCoord toA = wayTo(tube.portalA->coordinate, cell), toB = wayTo(tube.portalB->coordinate, cell);
  const FieldCoord back = i > 0                           ? wayTo(tube.segments[i - 1], cell)
                          : squareOf(toA) < squareOf(toB) ? toA
                                                          : toB;
  const FieldCoord on = i + 1 < tube.segments.size()    ? wayTo(tube.segments[i + 1], cell)
                        : squareOf(toB) < squareOf(toA) ? toB
                                                        : toA;
  const int quarter = quarterOf(on), turn = (quarter - quarterOf(back) + 4) % 4;
  if (turn == 2) add(pipes, "road_line", cell, quarter);
  if (turn == 1) add(pipes, "road_corner", cell, quarter - 3);
  if (turn == 3) add(pipes, "road_corner", cell, quarter - 2);
  if (turn == 0) Debug::log("Undefined Tube Segment!");  // it leads back where it comes from
}

void addMouth(const Portal& portal, FieldCoord cell, Container& mouths) {
  constexpr std::string_view TEXTURES[] = {"portal_right", "portal_low", "portal_left", "portal_upper"};
  add(mouths, TEXTURES[quarterOf(wayTo(portal.coordinate, cell))], cell);
}

bool isBehind(const Portal& portal, FieldCoord cell) {
  return cell.x == portal.coordinate.x - portal.normal.x && cell.y == portal.coordinate.y - portal.normal.y;
}

}  // namespace

void TubesView::build(std::span<const PortalTube> tubes, Container& pipes, Container& mouths) {
  for (const PortalTube& tube : tubes) {
    if (!tube.portalA || !tube.portalB || tube.segments.empty()) continue;
    for (std::size_t i = 0; i < tube.segments.size(); ++i)
      addPipe(tube, i, pipes);
    const Portal &a = *tube.portalA, &b = *tube.portalB;
    const FieldCoord first = tube.segments.front(), last = tube.segments.back();
    if (isBehind(a, first))
      addMouth(a, first, mouths);
    else if (isBehind(b, first))
      addMouth(b, first, mouths);
    if (isBehind(b, last))
      addMouth(b, last, mouths);
    else if (isBehind(a, last))
      addMouth(a, last, mouths);
  }
}

}  // namespace ravelo
