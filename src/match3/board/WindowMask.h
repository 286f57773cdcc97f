#pragma once

#include <bit>
#include <cstdint>

namespace ravelo {

// The active window is at most nine by nine cells: 81 bits, cell (x, y) of the window in bit 9 * y + x.
// Shapes are found by shifting and and-ing such masks.
__extension__ using WindowMask = unsigned __int128;

constexpr int WINDOW_SIZE = 9;
constexpr int WINDOW_CELLS = WINDOW_SIZE * WINDOW_SIZE;

constexpr int windowBit(int x, int y) {
  return WINDOW_SIZE * y + x;
}
constexpr WindowMask maskOf(int x, int y) {
  return WindowMask{1} << windowBit(x, y);
}
constexpr bool hasBit(WindowMask mask, int bit) {
  return (mask >> bit) & 1;
}

constexpr int lowestBit(WindowMask mask) {
  const auto low = static_cast<std::uint64_t>(mask);
  return low ? std::countr_zero(low) : 64 + std::countr_zero(static_cast<std::uint64_t>(mask >> 64));
}

// The cells of the window that have one of the mask on that side.
constexpr WindowMask WHOLE_WINDOW = (WindowMask{1} << WINDOW_CELLS) - 1;
constexpr WindowMask FIRST_COLUMN = WHOLE_WINDOW / ((1 << WINDOW_SIZE) - 1);
constexpr WindowMask withLeft(WindowMask mask) {
  return mask << 1 & ~FIRST_COLUMN & WHOLE_WINDOW;
}
constexpr WindowMask withRight(WindowMask mask) {
  return mask >> 1 & ~(FIRST_COLUMN << (WINDOW_SIZE - 1));
}
constexpr WindowMask withAbove(WindowMask mask) {
  return mask << WINDOW_SIZE & WHOLE_WINDOW;
}
constexpr WindowMask withBelow(WindowMask mask) {
  return mask >> WINDOW_SIZE;
}

// Rows from the top, each row from the left.
template <class Function>
constexpr void forEachBit(WindowMask mask, Function function) {
  for (; mask; mask &= mask - 1)
    function(lowestBit(mask));
}

}  // namespace ravelo
