#include "platform/native/ErrorStack.h"

#include <cstdio>
#include <cstdlib>
#include <memory>
#include <string_view>
#include <typeinfo>

#if __has_include(<cxxabi.h>)
#include <cxxabi.h>
#define RAVELO_READS_NAMES
#if defined(__linux__) && __has_include(<execinfo.h>)
#include <dlfcn.h>
#include <execinfo.h>
#define RAVELO_SEES_THROWS
#endif
#endif

namespace {

std::string readable(const char* name) {
#ifdef RAVELO_READS_NAMES
  int status = 0;
  const std::unique_ptr<char, decltype(&std::free)> text(abi::__cxa_demangle(name, nullptr, nullptr, &status),
                                                         std::free);
  if (text) return text.get();
#endif
  return name;
}

#ifdef RAVELO_SEES_THROWS

struct Thrown {
  const void* error = nullptr;
  void* calls[64];
  int count = 0;
};
thread_local Thrown lastThrown;

std::string describeCall(const void* address) {
  Dl_info place;
  if (!dladdr(address, &place) || !place.dli_fname) return "?";
  const std::string_view file = place.dli_fname;
  char offset[32];
  std::snprintf(offset, sizeof offset, "+%#tx",
                static_cast<const char*>(address) - static_cast<const char*>(place.dli_fbase));
  std::string text(file.substr(file.rfind('/') + 1));
  text += offset;
  return place.dli_sname ? text + " " + readable(place.dli_sname) : text;
}

#endif

}  // namespace

#ifdef RAVELO_SEES_THROWS

// Every throw of the program comes by here, since it has the name of the library's own function. When an
// error is caught, its stack is gone.
extern "C" [[noreturn]] void noteThrow(void* error, std::type_info* type,
                                       void (*destroy)(void*)) __asm__("__cxa_throw");
void noteThrow(void* error, std::type_info* type, void (*destroy)(void*)) {
  lastThrown.error = error;
  lastThrown.count = backtrace(lastThrown.calls, std::size(lastThrown.calls));
  using Throw = void (*)(void*, std::type_info*, void (*)(void*));
  static const auto go = reinterpret_cast<Throw>(dlsym(RTLD_NEXT, "__cxa_throw"));
  if (go) go(error, type, destroy);
  std::abort();
}

#endif

namespace ravelo {

std::string describeError(const std::exception& error) {
  return readable(typeid(error).name()) + ": " + error.what();
}

std::string stackOf([[maybe_unused]] const std::exception& error) {
  std::string stack;
#ifdef RAVELO_SEES_THROWS
  if (dynamic_cast<const void*>(&error) != lastThrown.error) return stack;
  for (int call = 1; call < lastThrown.count; ++call)  // behind the function above
    stack += (stack.empty() ? "" : "\n") + describeCall(lastThrown.calls[call]);
#endif
  return stack;
}

}  // namespace ravelo
