#pragma once

#include <cstddef>
#include <cstdint>

#include "base/Lifetime.h"

namespace ravelo {

// Looks after the memory. While the game uses more than the limit, it drops old entries from the log of
// requests and gives back to the system what is no longer used, the latter not too often.
class CacheColtroller : public Lifetime {
 public:
  struct Limits {
    int refreshInterval = 1000;  // milliseconds
    std::size_t warningMemory = 100u << 20;
    int forcedCleanInterval = 60'000;
  };

  static CacheColtroller& getInstance();
  void start(const Limits& limits);

  void doForcedClean(bool force = false);  // with `force` also right after another one

 private:
  void checkMemoryUsage();
  static void cleareHttpLogs();

  Limits _limits;
  bool _isAbleToForce = true;
};

}  // namespace ravelo
