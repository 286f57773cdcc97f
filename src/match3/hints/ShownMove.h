#pragma once

#include <vector>

#include "match3/board/FieldCoord.h"

namespace ravelo {

class FieldModel;

// A swap that a tutorial shows.
struct ShownMove {
  FieldCoord from, to;
  std::vector<FieldCoord> cells;  // where the match will stand, or the two drops of a mix

  // Whether the board allows it now, and it does what was promised.
  bool fits(const FieldModel& field) const;
};

}  // namespace ravelo
