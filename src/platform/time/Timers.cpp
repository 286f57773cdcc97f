#include "platform/time/Timers.h"

#include <algorithm>

namespace ravelo {

Timers::Id Timers::callAfter(std::int64_t milliseconds, Callback callback) {
  return add(milliseconds, 0, std::move(callback));
}

Timers::Id Timers::callEvery(std::int64_t milliseconds, Callback callback) {
  const std::int64_t interval = std::max<std::int64_t>(milliseconds, 1);
  return add(interval, interval * 1000, std::move(callback));
}

Timers::Id Timers::add(std::int64_t milliseconds, std::int64_t interval, Callback callback) {
  const std::int64_t due = _clock.microseconds() + std::max<std::int64_t>(milliseconds, 0) * 1000;
  _timers.push_back({++_lastId, due, interval, std::make_shared<Callback>(std::move(callback))});
  return _lastId;
}

std::size_t Timers::find(Id id) const {
  const auto found = std::lower_bound(_timers.begin(), _timers.end(), id,
                                      [](const Timer& timer, Id wanted) { return timer.id < wanted; });
  return found != _timers.end() && found->id == id ? found - _timers.begin() : _timers.size();
}

void Timers::cancel(Id id) {
  const std::size_t place = find(id);
  if (place == _timers.size()) return;
  const Timer removed = std::move(_timers[place]);  // its callback may own whatever asks for this
  _timers.erase(_timers.begin() + place);
}

void Timers::run() {
  const std::int64_t now = _clock.microseconds();
  const Id newest = _lastId;  // what is added from here on waits for the next turn

  for (;;) {
    auto next = _timers.end();
    for (auto timer = _timers.begin(); timer != _timers.end() && timer->id <= newest; ++timer)
      if (timer->due <= now && (next == _timers.end() || timer->due < next->due)) next = timer;
    if (next == _timers.end()) return;

    const auto callback = next->callback;
    if (next->interval > 0)
      next->due += ((now - next->due) / next->interval + 1) * next->interval;
    else
      _timers.erase(next);
    _guard.run(*callback);
  }
}

}  // namespace ravelo
