#include "engine/transport/Time.h"

#include <array>
#include <cmath>
#include <utility>

#include "base/Date.h"
#include "engine/core/Run.h"
#include "engine/settings/Settings.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr int TICK = 1000;              // milliseconds
constexpr int FARTHEST_ZONE = 24 * 60;  // minutes; no place on earth has more

Time& self() {
  return Run::get<Time>();
}
double now() {
  return static_cast<double>(Run::device().clock().unixMilliseconds());
}

// The numbers of the first place in a text that looks like the pattern, in which each 0 stands for a digit.
template <std::size_t COUNT>
std::optional<std::array<int, COUNT>> find(std::string_view text, std::string_view pattern) {
  const auto isDigit = [](char letter) { return letter >= '0' && letter <= '9'; };
  for (; text.size() >= pattern.size(); text.remove_prefix(1)) {
    std::array<int, COUNT> numbers{};
    std::size_t current = 0, place = 0;
    for (; place < pattern.size(); ++place) {
      if (pattern[place] == '0') {
        if (!isDigit(text[place])) break;
        numbers[current] = numbers[current] * 10 + (text[place] - '0');
      } else {
        if (text[place] != pattern[place]) break;
        if (current + 1 < COUNT) ++current;
      }
    }
    if (place == pattern.size()) return numbers;
  }
  return std::nullopt;
}

}  // namespace

void Time::initialize() {
  auto& time = self();
  if (std::exchange(time._isTicking, true)) return;
  Run::device().timers().callEvery(TICK, time.alive([&time] { time.tick(); }));
}

void Time::updateTimes(const Value& answer) {
  auto& time = self();
  const int offset = getLocalToServerTimeOffsetInSeconds();
  if (const double told = answer["stime"].toNumber(); told > 0 && std::isfinite(told)) {
    time._serverUnixTime = told;
    time._serverTime = told - offset;
  }
  if (const double told = answer["ndtime"].toNumber(); told > 0 && std::isfinite(told))
    time._nextDayTime = told - offset;
  time._lastTimerTick = Run::device().clock().milliseconds();
}

// Whole seconds of the device's clock: a tick that comes late, after a sleep, makes up for all of it.
void Time::tick() {
  const auto current = Run::device().clock().milliseconds();
  const auto passed = static_cast<double>(current / 1000 - _lastTimerTick / 1000);
  _lastTimerTick = current;
  if (_serverUnixTime == 0) return;
  _serverUnixTime += passed;
  _serverTime += passed;
}

double Time::serverUnixTime() {
  const double told = self()._serverUnixTime;
  return told != 0 ? told : std::floor(now() / 1000);
}
double Time::serverTime() {
  return self()._serverTime;
}
double Time::nextDayTime() {
  return self()._nextDayTime;
}
int Time::getLocalToServerTimeOffsetInSeconds() {
  int serverOffset = Settings::getSetting("SERVER_TIME_OFFSET", false).leadingInt();
  if (serverOffset < -FARTHEST_ZONE || serverOffset > FARTHEST_ZONE) serverOffset = 0;
  return (serverOffset - Run::device().clock().timeZoneOffset()) * 60;
}

double Time::serverDate() {
  return Date::startOfLocalDay(self()._serverUnixTime * 1000);
}

double Time::parseDate(std::string_view text) {
  const auto [year, month, day] = find<3>(text, "0000-00-00").value_or(std::array{1970, 2, 1});
  auto parts = Date::utcParts(now());
  parts.year = year;
  parts.month = month;
  parts.day = day;
  return Date::fromUtc(parts);
}

std::optional<double> Time::parseUTCDate(std::string_view text) {
  const auto found = find<6>(text, "0000-00-00 00:00:00Z");
  if (!found) return std::nullopt;
  const auto [year, month, day, hours, minutes, seconds] = *found;
  return Date::fromUtc(
      {.year = year, .month = month, .day = day, .hours = hours, .minutes = minutes, .seconds = seconds});
}

std::string Time::getCurrentFBDateTime() {
  return Date::format(now(), "yyyy-MM-dd'T'HH:mm:ss", true) + "+0000";
}

}  // namespace ravelo
