#pragma once

#include <vector>

#include "match3/board/FieldCoord.h"

namespace ravelo {

class FieldModel;

// The cheapest ways over the board, where every cell costs what stands in it. The goal of the bubbles is
// measured with them.
class Grapher {
 public:
  explicit Grapher(const FieldModel& field);  // as the board is now

  // The costs of all cells on the way but the first; 0 when there is no way.
  int getPathCost(FieldCoord from, FieldCoord to) const;
  std::vector<FieldCoord> getPath(FieldCoord from, FieldCoord to) const;  // from the end back to the start

 private:
  std::vector<int> search(int from, int to, std::vector<int>& parents) const;

  const FieldModel& _field;
  std::vector<int> _costs;  // by cell; -1: closed
};

}  // namespace ravelo
