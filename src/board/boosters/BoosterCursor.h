#pragma once

#include <string_view>

#include "platform/display/Container.h"

namespace ravelo {

// The picture of the booster in hand. It stands where the pointer was last seen, on top of everything.
class BoosterCursor : public Container {
 public:
  explicit BoosterCursor(std::string_view booster);

  void moveTo(Point stage);
};

}  // namespace ravelo
