#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Moments in milliseconds since 1970 (UTC), the calendar, and texts made from both.
namespace ravelo::Date {

struct Parts {
  int year = 1970;
  int month = 1;  // 1 to 12
  int day = 1;
  int hours = 0;
  int minutes = 0;
  int seconds = 0;
  int milliseconds = 0;
  int weekday = 4;  // 0 is Sunday; ignored on the way back
};

double now();

Parts utcParts(double milliseconds);
Parts localParts(double milliseconds);
// Parts beyond their range run over into the next ones: month 13 is next January.
double fromUtc(const Parts& parts);
double fromLocal(const Parts& parts);

// UTC minus local time at that moment: east of Greenwich it is negative.
int zoneOffsetMinutes(double milliseconds);
double startOfLocalDay(double milliseconds);

// Writes a moment by a pattern in US English: yyyy yy, MMMM MMM MM M, dd d, HH H, hh h, mm m, ss s, SSS, a,
// EEEE EEE, 'quoted text', '' for a quote. Other characters stand for themselves.
std::string format(double milliseconds, std::string_view pattern, bool utc = false);

}  // namespace ravelo::Date
