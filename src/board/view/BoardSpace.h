#pragma once

#include <cmath>
#include <string>

#include "match3/board/FieldCoord.h"
#include "platform/geometry/Point.h"

namespace ravelo {

// Everything on a board is placed in board pixels, whatever part of it the camera shows.
constexpr double CELL_SIZE = 64, HALF_CELL_SIZE = 32;

// The middle of a cell.
constexpr Point centerOf(FieldCoord cell) {
  return {cell.x * CELL_SIZE + HALF_CELL_SIZE, cell.y * CELL_SIZE + HALF_CELL_SIZE};
}

// The middle of the cell's edge on a side, which is a step to the next cell.
inline Point edgeOf(FieldCoord cell, int sideX, int sideY) {
  return centerOf(cell) + Point{sideX * HALF_CELL_SIZE, sideY * HALF_CELL_SIZE};
}

// The cell in which a point lies, on the board or beside it.
inline FieldCoord cellUnder(Point place) {
  return {static_cast<int>(std::floor(place.x / CELL_SIZE)),
          static_cast<int>(std::floor(place.y / CELL_SIZE))};
}

// For logs and overlays: "3,5".
inline std::string textOf(FieldCoord cell) {
  return std::to_string(cell.x) + "," + std::to_string(cell.y);
}

}  // namespace ravelo
