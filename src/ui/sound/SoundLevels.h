#pragma once

#include "base/Lifetime.h"

namespace ravelo {

// How loud the player wants the game, from 0 to 100. The player's record holds it, and all others follow.
class SoundLevels : public Lifetime {
 public:
  // From now on the game is as loud as the record says.
  static void follow();
  // The game server is told. Accounts that come from now on may be older than the player's wish, so the
  // device knows better.
  static void change(double sounds, double music);

 private:
  void apply();
};

}  // namespace ravelo
