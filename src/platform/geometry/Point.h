#pragma once

#include <cmath>

namespace ravelo {

// A place or a distance; x grows to the right, y downward.
struct Point {
  double x = 0;
  double y = 0;

  double length() const { return std::hypot(x, y); }

  Point operator-() const { return {-x, -y}; }
  Point operator+(Point other) const { return {x + other.x, y + other.y}; }
  Point operator-(Point other) const { return {x - other.x, y - other.y}; }
  Point operator*(double factor) const { return {x * factor, y * factor}; }
  bool operator==(const Point&) const = default;
};

}  // namespace ravelo
