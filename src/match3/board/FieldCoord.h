#pragma once

namespace ravelo {

// A cell of the board: column from the left, row from the top. The normal marks a side of the cell where
// something stands there, such as a save line.
struct FieldCoord {
  int x = 0, y = 0;
  int normalX = 0, normalY = 0;

  constexpr bool isAt(int column, int row) const { return x == column && y == row; }
  constexpr bool isSameCell(const FieldCoord& other) const { return isAt(other.x, other.y); }
  friend constexpr bool operator==(const FieldCoord&, const FieldCoord&) = default;
};

}  // namespace ravelo
