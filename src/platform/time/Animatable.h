#pragma once

#include <cstddef>

namespace ravelo {

class FrameClock;

// Seconds by which something may be early and still be due. Frames of a real clock come a millisecond or two
// too soon or too late; what lasts eight frames must not take nine of them now and then.
constexpr double DUE_TOLERANCE = 0.005;

// Anything that lives in frames: tweens, delayed calls, clips, particles and figures. It moves while it is on
// a FrameClock, and it is on one at a time.
class Animatable {
 public:
  Animatable() = default;
  Animatable(const Animatable&) = delete;
  Animatable& operator=(const Animatable&) = delete;
  virtual ~Animatable() = default;

  virtual void advanceTime(double seconds) = 0;

  bool isOnClock() const { return _clock != nullptr; }
  // Takes it off its clock; nothing happens if it is on none.
  void removeFromClock();

 protected:
  FrameClock* clock() const { return _clock; }

 private:
  friend class FrameClock;
  FrameClock* _clock = nullptr;
  std::size_t _place = 0;  // in the clock's list
};

}  // namespace ravelo
