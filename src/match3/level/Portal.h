#pragma once

#include <optional>
#include <string>
#include <vector>

#include "match3/board/Direction.h"
#include "match3/board/FieldCoord.h"

namespace ravelo {

// One end of a pipe. Drops that leave the cell of one end arrive in the cell of the other as if the two
// were neighbours.
struct Portal {
  std::string id;
  FieldCoord coordinate;
  Normal normal;                         // from the pipe's mouth into its cell
  std::optional<FieldCoord> connection;  // the cell of the other end; a level without one is refused

  // Drops come out where the normal agrees with the way in which they fall there, and go in elsewhere.
  bool isOut(Direction cellDirection) const { return normal.equals(cellDirection); }
  bool isIn(Direction cellDirection) const { return !isOut(cellDirection); }
};

// The drawn way of a pipe between its ends. Gravity does not know it.
struct PortalTube {
  int id = 0;
  std::optional<Portal> portalA, portalB;
  std::vector<FieldCoord> segments;
};

// Cells where floating bubbles are saved, each with the side on which its line is drawn.
struct BubbleSystem {
  int id = 0;
  std::vector<FieldCoord> saveLineSegment;
};

// Cells whose mist clears together.
struct MistFillRow {
  std::vector<FieldCoord> coordinates;

  void addCoordinateToRow(FieldCoord coord);  // a cell that the row holds already leaves it instead
  bool removeCoordinate(FieldCoord coord);    // false: it wasn't there
};

}  // namespace ravelo
