#include "platform/native/Memory.h"

#ifdef __linux__
#include <malloc.h>
#endif

namespace ravelo::Memory {

std::size_t inUse() {
#ifdef __GLIBC__
  const struct mallinfo2 heap = mallinfo2();
  return heap.uordblks + heap.hblkhd;
#elif defined(__ANDROID__)
  return mallinfo().uordblks;
#else
  return 0;
#endif
}

void trim() {
#ifdef __GLIBC__
  malloc_trim(0);
#endif
}

}  // namespace ravelo::Memory
