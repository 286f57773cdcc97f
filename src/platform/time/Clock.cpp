#include "platform/time/Clock.h"

#include <chrono>
#include <ctime>

#include "base/Date.h"

namespace ravelo {

namespace {

std::int64_t sinceBoot() {
#ifdef CLOCK_BOOTTIME
  // The usual steady clock of these systems stands still while the device sleeps.
  timespec now{};
  if (clock_gettime(CLOCK_BOOTTIME, &now) == 0)
    return std::int64_t{now.tv_sec} * 1'000'000 + now.tv_nsec / 1000;
#endif
  using namespace std::chrono;
  return duration_cast<microseconds>(steady_clock::now().time_since_epoch()).count();
}

}  // namespace

int Clock::timeZoneOffset() const {
  return Date::zoneOffsetMinutes(static_cast<double>(unixMilliseconds()));
}

DeviceClock::DeviceClock() : _start(sinceBoot()) {}

std::int64_t DeviceClock::microseconds() const {
  return sinceBoot() - _start;
}

std::int64_t DeviceClock::unixMilliseconds() const {
  using namespace std::chrono;
  return duration_cast<std::chrono::milliseconds>(system_clock::now().time_since_epoch()).count();
}

}  // namespace ravelo
