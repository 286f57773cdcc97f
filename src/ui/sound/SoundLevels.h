#pragma once

namespace ravelo {

// How loud the player wants the game, from 0 to 100. It is kept with the account.
class SoundLevels {
 public:
  static void apply();  // as the account has it
  // Heard at once; the game server is told.
  static void change(double sounds, double music);
};

}  // namespace ravelo
