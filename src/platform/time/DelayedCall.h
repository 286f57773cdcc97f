#pragma once

#include <functional>
#include <utility>

#include "platform/time/Animatable.h"

namespace ravelo {

// Calls a function after some seconds of a FrameClock. It leaves the clock with that and can be put on it
// again.
class DelayedCall : public Animatable {
 public:
  // 0 seconds is the next frame.
  DelayedCall(double seconds, std::function<void()> callback)
      : _seconds(seconds), _callback(std::move(callback)) {}

  // Starts counting anew, on the clock or off it.
  void restart() { _elapsed = 0; }
  void advanceTime(double seconds) override {
    _elapsed += seconds;
    if (_elapsed < _seconds - DUE_TOLERANCE) return;
    restart();
    removeFromClock();
    _callback();
  }

 private:
  const double _seconds;
  const std::function<void()> _callback;
  double _elapsed = 0;
};

}  // namespace ravelo
