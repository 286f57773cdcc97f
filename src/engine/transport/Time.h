#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

// The server's clock. Lives, boosters, promotions and daily limits count by it, since players can set their
// own clocks to anything. Each answer that tells the time corrects it, and it goes on by itself in between.
class Time : public Lifetime {
 public:
  static void initialize();  // it ticks from here on
  // Takes {stime, ndtime} from an answer of the server, as far as they are there.
  static void updateTimes(const Value& answer);

  // Seconds since 1970. The device's own clock stands in until the server has told.
  static double serverUnixTime();
  // The same shifted, so that it reads as the server's wall clock when it is shown as local time; 0 until the
  // server has told.
  static double serverTime();
  static double nextDayTime();
  static int getLocalToServerTimeOffsetInSeconds();

  // Moments in milliseconds, as in base/Date.h.
  static double serverDate();  // when the server's present day began here
  // The first "2024-05-31" in a text, at the present time of day; a day in 1970 if there is none.
  static double parseDate(std::string_view text);
  // The first "2024-05-31 12:00:00Z" in a text.
  static std::optional<double> parseUTCDate(std::string_view text);
  static std::string getCurrentFBDateTime();  // 2024-05-31T12:00:00+0000

 private:
  void tick();

  bool _isTicking = false;
  double _serverUnixTime = 0, _serverTime = 0, _nextDayTime = 0;
  std::int64_t _lastTimerTick = 0;  // milliseconds of the device's clock
};

}  // namespace ravelo
