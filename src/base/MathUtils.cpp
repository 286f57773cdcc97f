#include "base/MathUtils.h"

#include <cmath>
#include <cstdint>
#include <random>

#include "base/Date.h"
#include "base/Text.h"

namespace ravelo::MathUtils {

double random() {
  thread_local std::mt19937_64 source{std::random_device()()};
  constexpr double STEP = 1.0 / (std::uint64_t{1} << 53);
  return static_cast<double>(source() >> 11) * STEP;
}

int rand(double min, double max) {
  min = std::trunc(min);
  max = std::trunc(max);
  return static_cast<int>(std::floor(random() * (max - min) + min + 0.5));
}

int integerCeil(double number) {
  return static_cast<int>(std::ceil(std::trunc(number * 100) / 100));
}

std::string getFullYearsOld(std::string_view birthday) {
  if (birthday.empty()) return "";
  int born[3] = {};
  std::size_t part = 0;
  for (std::string_view text : Text::split(birthday, "-"))
    if (part < std::size(born)) born[part++] = Text::leadingInt(text);
  const Date::Parts today = Date::localParts(Date::now());
  const bool isStillToCome = today.month != born[1] ? born[1] > today.month : born[2] > today.day;
  return std::to_string(static_cast<std::int64_t>(today.year) - born[0] - (isStillToCome ? 1 : 0));
}

std::string getAssumedBirthday(int age) {
  if (age <= 0) return "";
  Date::Parts parts = Date::localParts(Date::now());
  parts.year -= age;
  return Date::format(Date::fromLocal(parts), "yyyy-MM-dd HH:mm:ss");
}

double distanceBetweenCells(double x1, double y1, double x2, double y2) {
  return std::hypot(x1 - x2, y1 - y2);
}

}  // namespace ravelo::MathUtils
