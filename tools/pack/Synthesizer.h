#pragma once

#include <vector>

#include "Score.h"

namespace ravelo {

struct StereoSound {
  static constexpr int RATE = 44100;
  std::vector<float> left, right;
};

// Plays a score in the small room that all sounds share, as loud as every other. What still rings when a loop
// ends is heard at its beginning, so that it has no seam.
StereoSound perform(const Score& score);

}  // namespace ravelo
