#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <span>

namespace ravelo {

// Where a sound is stopped, or its volume changes, the wave jumps, and that clicks. Here it goes on from
// where it was, and is on its new course 30 ms later.
class Declicker {
 public:
  // Said just before the change, by any thread: the mixer may begin one more buffer without it.
  void expectJump() { _buffers = 2; }

  // Left and right in turn, 44100 times a second.
  void process(std::span<std::int16_t> samples);

 private:
  struct Side {
    float next = 0;      // where the wave would go on
    float distance = 0;  // that the wave still has to go
  };

  std::atomic<int> _buffers = 0;  // that may begin with a jump
  std::array<Side, 2> _sides;
};

}  // namespace ravelo
