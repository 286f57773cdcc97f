#pragma once

#include <cstdint>

namespace ravelo {

// The way in which drops fall in a cell. Each next one is a quarter turn to the drop's left.
enum class Direction : std::uint8_t { DOWN, RIGHT, UP, LEFT };

constexpr int dx(Direction d) {
  return d == Direction::RIGHT ? 1 : d == Direction::LEFT ? -1 : 0;
}
constexpr int dy(Direction d) {
  return d == Direction::DOWN ? 1 : d == Direction::UP ? -1 : 0;
}
constexpr Direction turned(Direction d, int quarters) {
  return static_cast<Direction>((static_cast<int>(d) + quarters) & 3);
}
constexpr Direction leftOf(Direction d) {
  return turned(d, 1);
}
constexpr Direction opposite(Direction d) {
  return turned(d, 2);
}
constexpr Direction rightOf(Direction d) {
  return turned(d, 3);
}

// An entry of a level's traffic map; x counts first, and (0, 0) is down.
constexpr Direction directionOf(int x, int y) {
  return x < 0 ? Direction::LEFT : x > 0 ? Direction::RIGHT : y < 0 ? Direction::UP : Direction::DOWN;
}

// The side on which a pipe or spawn point stands. Levels may hold any numbers here, also ones that point
// nowhere useful, such as (0, 2): those agree with no direction.
struct Normal {
  double x = 0, y = 0;

  constexpr double dot(Direction d) const { return x * dx(d) + y * dy(d); }
  constexpr bool equals(Direction d) const { return x == dx(d) && y == dy(d); }
};

}  // namespace ravelo
