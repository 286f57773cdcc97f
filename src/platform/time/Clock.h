#pragma once

#include <cstdint>

namespace ravelo {

// The device's clocks. Everything that needs the time asks here, so that a test can move it by hand.
// base/Date.h turns the wall clock into days and texts.
class Clock {
 public:
  virtual ~Clock() = default;

  // Time since the start of the run. It never jumps, and it goes on while the device sleeps.
  virtual std::int64_t microseconds() const = 0;
  std::int64_t milliseconds() const { return microseconds() / 1000; }

  // The wall clock (Unix time), which the player can set to anything.
  virtual std::int64_t unixMilliseconds() const = 0;
  // Minutes from local time to UTC, -120 in a summer in Berlin. Read anew each time: players travel.
  int timeZoneOffset() const;
};

class DeviceClock : public Clock {
 public:
  DeviceClock();
  std::int64_t microseconds() const override;
  std::int64_t unixMilliseconds() const override;

 private:
  std::int64_t _start;
};

// Stands still until it is moved: for tests, and for whatever runs faster than time.
class HandClock : public Clock {
 public:
  void advance(std::int64_t milliseconds) { advanceMicroseconds(milliseconds * 1000); }
  void advanceMicroseconds(std::int64_t microseconds) { _microseconds += microseconds; }
  // Sets the wall clock alone.
  void setUnixMilliseconds(std::int64_t now) { _unixStart = now - milliseconds(); }

  std::int64_t microseconds() const override { return _microseconds; }
  std::int64_t unixMilliseconds() const override { return _unixStart + milliseconds(); }

 private:
  std::int64_t _microseconds = 0;
  std::int64_t _unixStart = 1'700'000'000'000;
};

}  // namespace ravelo
