#pragma once

#include <functional>
#include <mutex>
#include <vector>

#include "platform/time/Guard.h"

namespace ravelo {

// Where helpers of the loop (HTTP, sound, workers, files) leave what they have finished. The loop delivers
// it between two frames, in order of arrival. `post` may be called from any thread.
class Notices {
 public:
  using Callback = std::function<void()>;

  void post(Callback notice);
  // What is posted meanwhile waits for the next turn.
  void deliver();
  void setGuard(Guard guard) { _guard = std::move(guard); }

 private:
  std::mutex _mutex;
  std::vector<Callback> _waiting;
  Guard _guard;
};

}  // namespace ravelo
