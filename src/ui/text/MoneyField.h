#pragma once

#include <memory>

namespace ravelo {

class TextField;

// Labels that show the player's coins, for as long as they exist. They count up and down to a new number.
class MoneyField {
 public:
  static void initField(const std::shared_ptr<TextField>& label);
};

}  // namespace ravelo
