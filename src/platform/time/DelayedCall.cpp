#include "platform/time/DelayedCall.h"

#include <algorithm>

namespace ravelo {

DelayedCall::DelayedCall(double seconds, Callback callback, int count)
    : _interval(std::max(seconds, 0.0)), _callback(std::move(callback)), _count(count), _callsLeft(count) {}

void DelayedCall::restart() {
  _callsLeft = _count;
  _elapsed = 0;
  ++_starts;
}

void DelayedCall::advanceTime(double seconds) {
  _elapsed += seconds;
  const unsigned running = _starts;
  while (_elapsed >= _interval - DUE_TOLERANCE) {
    _elapsed -= _interval;
    if (_count > 0 && --_callsLeft == 0) {
      restart();  // for whoever puts it on a clock again
      removeFromClock();
      return _callback();
    }
    _callback();
    if (!isOnClock() || running != _starts || _interval <= 0) return;
  }
}

}  // namespace ravelo
