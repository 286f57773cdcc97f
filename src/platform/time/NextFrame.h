#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "platform/time/Guard.h"

namespace ravelo {

// Calls for the beginning of the next frame, whether or not the game layer runs. They come in the order in
// which they were made; one that is made meanwhile waits for the frame after.
class NextFrame {
 public:
  void call(std::function<void()> callback) { _calls.push_back(std::move(callback)); }

  void run() {
    for (const auto& call : std::exchange(_calls, {}))
      _guard.run(call);
  }
  void setGuard(Guard guard) { _guard = std::move(guard); }

 private:
  std::vector<std::function<void()>> _calls;
  Guard _guard;
};

}  // namespace ravelo
