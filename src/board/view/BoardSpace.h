#pragma once

#include "match3/board/FieldCoord.h"
#include "platform/geometry/Point.h"

namespace ravelo {

// Everything on a board is placed in board pixels, whatever part of it the camera shows.
constexpr double CELL_SIZE = 64, HALF_CELL_SIZE = 32;

// The middle of a cell.
constexpr Point centerOf(FieldCoord cell) {
  return {cell.x * CELL_SIZE + HALF_CELL_SIZE, cell.y * CELL_SIZE + HALF_CELL_SIZE};
}

}  // namespace ravelo
