#pragma once

#include <atomic>

namespace ravelo {

// How often somebody has waited for the disk. It stands in for the system's call, and passes it on.
struct DiskWaits {
  static inline std::atomic<int> all = 0;
  static inline thread_local int ofThisThread = 0;
};

}  // namespace ravelo
