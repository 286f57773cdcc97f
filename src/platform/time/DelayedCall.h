#pragma once

#include <functional>

#include "platform/time/Animatable.h"

namespace ravelo {

// Calls a function after some seconds of a FrameClock, once, several times or without end.
// It leaves the clock with its last call and can be put on it again.
class DelayedCall : public Animatable {
 public:
  using Callback = std::function<void()>;

  // 0 seconds is the next frame. 0 calls never end.
  DelayedCall(double seconds, Callback callback, int count = 1);

  // Starts counting anew, on the clock or off it.
  void restart();
  void advanceTime(double seconds) override;

 private:
  double _interval;
  Callback _callback;
  int _count;
  int _callsLeft;
  double _elapsed = 0;
  unsigned _starts = 0;  // tells a running step that its callback has restarted it
};

}  // namespace ravelo
