#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "platform/time/Clock.h"
#include "platform/time/Guard.h"

namespace ravelo {

// Calls by the wall: they run on while the game layer is paused. For what has to stand still with the
// picture (board, dialogs, hints) take the layer's FrameClock.
//
//   timers.callAfter(1000, alive([this] { loadAgain(); }));
class Timers {
 public:
  using Callback = std::function<void()>;
  using Id = std::uint64_t;  // 0 is no timer

  explicit Timers(const Clock& clock) : _clock(clock) {}

  // Never called inside this call: 0 ms is the next timer step.
  Id callAfter(std::int64_t milliseconds, Callback callback);
  // After a long sleep a repeating timer fires once and goes on from there.
  Id callEvery(std::int64_t milliseconds, Callback callback);
  // Unknown and finished timers are fine. A callback may cancel itself and others.
  void cancel(Id id);

  // Calls what is due, earliest first, equal ones in order of creation.
  void run();
  void setGuard(Guard guard) { _guard = std::move(guard); }

 private:
  struct Timer {
    Id id;
    std::int64_t due;       // microseconds of the clock
    std::int64_t interval;  // 0: once
    std::shared_ptr<Callback> callback;
  };

  Id add(std::int64_t milliseconds, std::int64_t interval, Callback callback);
  std::size_t find(Id id) const;

  const Clock& _clock;
  std::vector<Timer> _timers;  // in order of creation, so by id; there are never many
  Id _lastId = 0;
  Guard _guard;
};

}  // namespace ravelo
