#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

namespace ravelo {

// Plays a mix louder than its peaks would allow. It hears everything five milliseconds before the player
// does: so a loud moment is turned down in time and as a whole, and nothing is cut off.
class Limiter {
 public:
  explicit Limiter(float gain) : _gain(gain) {}

  // Left and right in turn, 44100 times a second.
  void process(std::span<std::int16_t> samples);

 private:
  static constexpr std::size_t AHEAD = 220;
  struct Moment {
    float left = 0, right = 0;
    float volume = 1;  // the most at which it isn't too loud
  };

  const float _gain;
  std::array<Moment, AHEAD> _coming = {};
  std::size_t _next = 0;
  std::size_t _loudFor = 0;  // among those to come is one that is too loud
  float _volume = 1;
};

}  // namespace ravelo
