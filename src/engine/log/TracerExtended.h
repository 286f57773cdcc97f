#pragma once

#include <string>
#include <string_view>

#include "base/Value.h"

namespace ravelo {

// Turns any value into text that people can read: what the log writes of objects. Auth keys are blanked.
class TracerExtended {
 public:
  static std::string obj(const Value& value, std::string_view title = {});
  // Goes no deeper than the given number of levels.
  static std::string lev(const Value& value, int depth, std::string_view title = {});
};

}  // namespace ravelo
