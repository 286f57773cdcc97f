#pragma once

#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

#include "platform/time/Guard.h"

namespace ravelo {

// Where helpers of the loop (HTTP, sound, workers, files) leave what they have finished. The loop delivers
// it between two frames, in order of arrival. `post` and errands may be used from any thread.
class Notices {
 public:
  using Callback = std::function<void()>;

  // Work that another thread does for the game: a request, a job. It is over with its last notice, or when it
  // is given up.
  class Errand {
   public:
    Errand() = default;
    Errand(Errand&& other) noexcept { *this = std::move(other); }
    Errand& operator=(Errand&& other) noexcept {
      std::swap(_notices, other._notices);
      std::swap(_number, other._number);
      return *this;
    }
    ~Errand() { end({}); }

    void end(Callback lastNotice) {
      if (_notices) std::exchange(_notices, nullptr)->end(_number, std::move(lastNotice));
    }

   private:
    friend class Notices;
    Errand(Notices& notices, std::uint64_t number) : _notices(&notices), _number(number) {}

    Notices* _notices = nullptr;
    std::uint64_t _number = 0;
  };

  void post(Callback notice);
  // What is posted meanwhile waits for the next turn.
  void deliver();
  void setGuard(Guard guard) { _guard = std::move(guard); }

  // Errands are begun on the game's thread. Nobody waits for one longer than `patience`, nor once `life`,
  // that of whoever has given it, is over.
  Errand begin(std::weak_ptr<const void> life, std::chrono::milliseconds patience);
  // Where time is moved by hand, a frame takes no time and an errand some, so the machine's speed would
  // decide in which frame an answer arrives. There each frame waits until all errands have ended, and takes
  // their last notices in the order in which they were begun.
  void waitForErrands();

 private:
  struct Notice {
    std::uint64_t errand;  // 0: of none
    Callback callback;
  };
  struct Started {
    std::weak_ptr<const void> life;
    std::chrono::steady_clock::time_point waitUntil;
  };

  void end(std::uint64_t errand, Callback lastNotice);

  std::mutex _mutex;
  std::condition_variable _ended;
  std::vector<Notice> _waiting;
  std::map<std::uint64_t, Started> _errands;
  std::uint64_t _lastErrand = 0;
  Guard _guard;
};

}  // namespace ravelo
