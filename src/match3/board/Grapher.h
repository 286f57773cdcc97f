#pragma once

#include <vector>

#include "match3/board/FieldCoord.h"

namespace ravelo {

class FieldModel;

// The cheapest ways over the board, where entering a cell costs what stands in it. The goal of the bubbles
// is measured with them.
class Grapher {
 public:
  explicit Grapher(const FieldModel& field);  // as the board is now

  static constexpr int CLOSED = -1;
  int getCost(FieldCoord cell) const;  // of entering it; CLOSED where nothing can

  // Finds the ways from here to all other cells; the answers below are about them.
  void search(FieldCoord from);
  int getPathCost(FieldCoord to) const;                  // 0 when there is no way
  std::vector<FieldCoord> getPath(FieldCoord to) const;  // from the end back to the start

 private:
  const FieldModel& _field;
  // By cell: the cost of entering it, and what the last search has found.
  std::vector<int> _costs, _weights, _parents;
};

}  // namespace ravelo
