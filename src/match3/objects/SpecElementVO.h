#pragma once

#include "match3/catalogue/ObjectType.h"

namespace ravelo {

// Special drops that are put on the board: start boosters, and those that come with bought moves.
struct SpecElementVO {
  ObjectType type = ObjectType::NONE;
  int count = 0;
};

}  // namespace ravelo
