#include "base/Date.h"

#include <array>
#include <chrono>
#include <cmath>
#include <ctime>

namespace ravelo::Date {

namespace {

constexpr double MILLISECONDS_A_DAY = 86400000;
constexpr double LAST_MOMENT = 8.64e15;  // a hundred million days to either side of 1970

constexpr std::array<std::string_view, 7> WEEKDAYS = {"Sunday",   "Monday", "Tuesday", "Wednesday",
                                                      "Thursday", "Friday", "Saturday"};
constexpr std::array<std::string_view, 12> MONTHS = {"January",   "February", "March",    "April",
                                                     "May",       "June",     "July",     "August",
                                                     "September", "October",  "November", "December"};

double sound(double milliseconds) {
  return std::abs(milliseconds) <= LAST_MOMENT ? std::floor(milliseconds) : 0;
}

// Days since 1970 by the calendar of Gregory, carried back before him.
double daysBefore(std::int64_t year, std::int64_t month, std::int64_t day) {
  // Years begin in March here, so that the leap day comes last.
  month -= 3;
  year += month >= 0 ? month / 12 : (month - 11) / 12;
  month = (month % 12 + 12) % 12;
  const std::int64_t era = (year >= 0 ? year : year - 399) / 400;
  const std::int64_t yearOfEra = year - era * 400;
  const std::int64_t dayOfYear = (153 * month + 2) / 5 + day - 1;
  return static_cast<double>(era * 146097 + yearOfEra * 365 + yearOfEra / 4 - yearOfEra / 100 + dayOfYear -
                             719468);
}

std::tm localTime(double milliseconds) {
  const auto seconds = static_cast<std::time_t>(std::floor(sound(milliseconds) / 1000));
  std::tm parts{};
  localtime_r(&seconds, &parts);
  return parts;
}

double zoneOffsetMilliseconds(double milliseconds) {
  return static_cast<double>(localTime(milliseconds).tm_gmtoff) * 1000;
}

}  // namespace

double now() {
  const auto sinceEpoch = std::chrono::system_clock::now().time_since_epoch();
  return static_cast<double>(std::chrono::duration_cast<std::chrono::milliseconds>(sinceEpoch).count());
}

Parts utcParts(double milliseconds) {
  milliseconds = sound(milliseconds);
  const double days = std::floor(milliseconds / MILLISECONDS_A_DAY);
  const auto rest = static_cast<int>(milliseconds - days * MILLISECONDS_A_DAY);
  const auto day = static_cast<std::int64_t>(days) + 719468;
  const std::int64_t era = (day >= 0 ? day : day - 146096) / 146097;
  const std::int64_t dayOfEra = day - era * 146097;
  const std::int64_t yearOfEra = (dayOfEra - dayOfEra / 1460 + dayOfEra / 36524 - dayOfEra / 146096) / 365;
  const std::int64_t dayOfYear = dayOfEra - (365 * yearOfEra + yearOfEra / 4 - yearOfEra / 100);
  const std::int64_t month = (5 * dayOfYear + 2) / 153;

  Parts parts;
  parts.year = static_cast<int>(yearOfEra + era * 400 + (month >= 10 ? 1 : 0));
  parts.month = static_cast<int>(month < 10 ? month + 3 : month - 9);
  parts.day = static_cast<int>(dayOfYear - (153 * month + 2) / 5 + 1);
  parts.hours = rest / 3600000;
  parts.minutes = rest / 60000 % 60;
  parts.seconds = rest / 1000 % 60;
  parts.milliseconds = rest % 1000;
  parts.weekday = static_cast<int>(((static_cast<std::int64_t>(days) + 4) % 7 + 7) % 7);
  return parts;
}

Parts localParts(double milliseconds) {
  return utcParts(sound(milliseconds) + zoneOffsetMilliseconds(milliseconds));
}

double fromUtc(const Parts& parts) {
  return daysBefore(parts.year, parts.month, parts.day) * MILLISECONDS_A_DAY + parts.hours * 3600000.0 +
         parts.minutes * 60000.0 + parts.seconds * 1000.0 + parts.milliseconds;
}

double fromLocal(const Parts& parts) {
  // The clock may have been changed between the two moments: the second look decides.
  const double asUtc = fromUtc(parts);
  const double guess = asUtc - zoneOffsetMilliseconds(asUtc);
  return asUtc - zoneOffsetMilliseconds(guess);
}

int zoneOffsetMinutes(double milliseconds) {
  return static_cast<int>(-zoneOffsetMilliseconds(milliseconds) / 60000);
}

double startOfLocalDay(double milliseconds) {
  Parts parts = localParts(milliseconds);
  parts.hours = parts.minutes = parts.seconds = parts.milliseconds = 0;
  return fromLocal(parts);
}

std::string format(double milliseconds, std::string_view pattern, bool utc) {
  const Parts parts = utc ? utcParts(milliseconds) : localParts(milliseconds);
  std::string text;
  const auto number = [&text](int value, std::size_t digits) {
    const std::string written = std::to_string(value);
    if (written.size() < digits) text.append(digits - written.size(), '0');
    text += written;
  };
  const auto name = [&text](std::string_view whole, std::size_t letters) {
    text += letters >= 4 ? whole : whole.substr(0, 3);
  };

  for (std::size_t place = 0; place < pattern.size();) {
    const char letter = pattern[place];
    if (letter == '\'') {
      if (pattern.substr(place, 2) == "''") {
        text += letter;
        place += 2;
        continue;
      }
      // Two quotes inside a quoted text stand for one.
      for (++place; place < pattern.size(); ++place) {
        if (pattern[place] == '\'' && pattern.substr(place, 2) != "''") break;
        if (pattern[place] == '\'') ++place;
        text += pattern[place];
      }
      ++place;
      continue;
    }
    const std::size_t end = std::min(pattern.find_first_not_of(letter, place), pattern.size());
    const std::size_t count = end - place;
    place = end;
    switch (letter) {
      case 'y':
        number(count == 2 ? parts.year % 100 : parts.year, count);
        break;
      case 'M':
        if (count >= 3)
          name(MONTHS[static_cast<std::size_t>(parts.month - 1)], count);
        else
          number(parts.month, count);
        break;
      case 'd':
        number(parts.day, count);
        break;
      case 'E':
        name(WEEKDAYS[static_cast<std::size_t>(parts.weekday)], count);
        break;
      case 'H':
        number(parts.hours, count);
        break;
      case 'h':
        number((parts.hours + 11) % 12 + 1, count);
        break;
      case 'm':
        number(parts.minutes, count);
        break;
      case 's':
        number(parts.seconds, count);
        break;
      case 'S':
        number(parts.milliseconds, count);
        break;
      case 'a':
        text += parts.hours < 12 ? "AM" : "PM";
        break;
      default:
        text.append(count, letter);
    }
  }
  return text;
}

}  // namespace ravelo::Date
