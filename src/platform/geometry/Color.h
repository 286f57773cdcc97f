#pragma once

#include <cstdint>

namespace ravelo {

// 0xRRGGBB. Opacity travels beside it, as a number from 0 to 1.
using Color = std::uint32_t;

constexpr Color WHITE = 0xFFFFFF;

constexpr std::uint32_t redOf(Color color) {
  return color >> 16 & 0xFF;
}
constexpr std::uint32_t greenOf(Color color) {
  return color >> 8 & 0xFF;
}
constexpr std::uint32_t blueOf(Color color) {
  return color & 0xFF;
}

// What a picture of one colour looks like when it is tinted with the other.
constexpr Color tinted(Color color, Color tint) {
  if (tint == WHITE) return color;
  if (color == WHITE) return tint;
  return (redOf(color) * redOf(tint) + 127) / 255 << 16 | (greenOf(color) * greenOf(tint) + 127) / 255 << 8 |
         (blueOf(color) * blueOf(tint) + 127) / 255;
}

}  // namespace ravelo
