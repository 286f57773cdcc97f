#pragma once

#include <functional>

#include "base/Lifetime.h"

namespace ravelo {

// A guest has no friends here. Whoever presses a key that is for friends is asked whether he logs in.
class LoginOffer : public Lifetime {
 public:
  // The callback comes when somebody has logged in and the screens show the wrong game.
  static void begin(std::function<void()> whenAnotherPlays);
  static void show();
};

}  // namespace ravelo
