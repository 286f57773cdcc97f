#pragma once

#include <string>
#include <string_view>

// Chance and measures for what is only for show. The rules of a level draw from SeededRand alone.
namespace ravelo::MathUtils {

inline constexpr double PI = 3.1415;  // four decimals only: what is drawn takes std::numbers::pi
inline constexpr double radian = PI / 180;

double random();                   // 0 up to, but not, 1
int rand(double min, double max);  // both included; the two ends come half as often as what lies between
int integerCeil(double number);    // up, but only for what shows in two decimals
std::string getFullYearsOld(std::string_view birthday);  // "1990-05-17"; "" for ""
std::string getAssumedBirthday(int age);
inline constexpr double toRadian(double degrees) {
  return degrees * radian;
}
double distanceBetweenCells(double x1, double y1, double x2, double y2);
template <class Point>
double distanceBetweenPoints(const Point& from, const Point& to) {
  return distanceBetweenCells(from.x, from.y, to.x, to.y);
}

}  // namespace ravelo::MathUtils
