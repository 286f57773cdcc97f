#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "platform/time/Guard.h"

namespace ravelo {

// The notification that a new frame has begun: once each turn, whether or not the game layer runs.
// Single calls and lasting listeners stand in one list and are called in order of registration; one that
// is added meanwhile waits for the next frame.
class NextFrame {
 public:
  using Callback = std::function<void()>;
  using Id = std::uint64_t;

  // Once, at the next notification. It cannot be taken back.
  void call(Callback callback);
  // At every notification until `stop`.
  Id listen(Callback callback);
  void stop(Id id);

  void run();
  void setGuard(Guard guard) { _guard = std::move(guard); }

 private:
  struct Entry {
    Id id;
    bool once;
    std::shared_ptr<Callback> callback;
  };

  std::vector<Entry> _entries;  // in order of registration, so by id
  Id _lastId = 0;
  Guard _guard;
};

}  // namespace ravelo
