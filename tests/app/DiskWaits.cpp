#include "DiskWaits.h"

#include <dlfcn.h>

extern "C" int fsync(int file) {
  static const auto systemCall = reinterpret_cast<int (*)(int)>(dlsym(RTLD_NEXT, "fsync"));
  ++ravelo::DiskWaits::all;
  ++ravelo::DiskWaits::ofThisThread;
  return systemCall(file);
}
