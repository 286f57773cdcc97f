#pragma once

#include "base/Lifetime.h"

namespace ravelo {

// What a phone shows while the game is away. They are planned when the player leaves, from how things stand
// then, and gone when he is back.
class Reminders : public Lifetime {
 public:
  static void begin();  // once the player's first account was read

 private:
  void plan() const;
};

}  // namespace ravelo
