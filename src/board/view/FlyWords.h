#pragma once

#include <string_view>

#include "match3/catalogue/ItemColor.h"
#include "platform/display/Container.h"

namespace ravelo {

// Points and words of praise that rise from the board.
class FlyWords : public Container {
 public:
  void score(int points, ItemColor color, Point place);
  void setCascade(int) {}
  void show(std::string_view key);
};

}  // namespace ravelo
