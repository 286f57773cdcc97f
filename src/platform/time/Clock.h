#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace ravelo {

// A moment as people write it down.
struct Date {
  int year = 1970;
  int month = 1;  // 1 to 12
  int day = 1;
  int weekday = 4;  // 0 is Sunday
  int hour = 0, minute = 0, second = 0, millisecond = 0;

  // Letters of the pattern: yyyy MM dd HH mm ss, EEE and MMM for the short English names of weekday and
  // month. Text between single quotes and everything else stands as it is.
  std::string format(std::string_view pattern) const;
};

// The device's clocks. Everything that needs the time asks here, so that a test can move it by hand.
class Clock {
 public:
  virtual ~Clock() = default;

  // Time since the start of the run. It never jumps, and it goes on while the device sleeps.
  virtual std::int64_t microseconds() const = 0;
  std::int64_t milliseconds() const { return microseconds() / 1000; }

  // The wall clock, which the player can set to anything.
  virtual std::int64_t unixMilliseconds() const = 0;

  // Minutes from local time to UTC at that moment: -120 in a summer in Berlin. Read anew each time, since
  // players travel.
  virtual int timeZoneOffset(std::int64_t unixMilliseconds) const = 0;
  int timeZoneOffset() const { return timeZoneOffset(unixMilliseconds()); }

  Date localDate(std::int64_t unixMilliseconds) const;
  std::int64_t startOfLocalDay(std::int64_t unixMilliseconds) const;
  static Date utcDate(std::int64_t unixMilliseconds);
  static std::int64_t unixMillisecondsOf(const Date& utc);  // the weekday does not matter
};

class DeviceClock : public Clock {
 public:
  DeviceClock();
  std::int64_t microseconds() const override;
  std::int64_t unixMilliseconds() const override;
  int timeZoneOffset(std::int64_t unixMilliseconds) const override;
  using Clock::timeZoneOffset;

 private:
  std::int64_t _start;
};

// Stands still until it is moved: tests, and levels played without a screen.
class HandClock : public Clock {
 public:
  void advance(std::int64_t milliseconds) { advanceMicroseconds(milliseconds * 1000); }
  void advanceMicroseconds(std::int64_t microseconds) { _microseconds += microseconds; }
  // Sets the wall clock alone.
  void setUnixMilliseconds(std::int64_t now) { _unixStart = now - milliseconds(); }
  void setTimeZoneOffset(int minutes) { _timeZoneOffset = minutes; }

  std::int64_t microseconds() const override { return _microseconds; }
  std::int64_t unixMilliseconds() const override { return _unixStart + milliseconds(); }
  int timeZoneOffset(std::int64_t) const override { return _timeZoneOffset; }
  using Clock::timeZoneOffset;

 private:
  std::int64_t _microseconds = 0;
  std::int64_t _unixStart = 1'700'000'000'000;
  int _timeZoneOffset = 0;
};

}  // namespace ravelo
