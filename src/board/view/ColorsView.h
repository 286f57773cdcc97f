#pragma once

#include "match3/catalogue/ItemColor.h"
#include "platform/geometry/Color.h"

namespace ravelo::ColorsView {

constexpr Color getColor(ItemColor color) {
  constexpr Color COLORS[] = {0,        0x00FFFF, 0xFFFF00, 0xFFA500, 0x00FF00,
                              0xFF0000, 0xFF00FF, 0xFFFFFF, 0x000080, 0x507642};
  return COLORS[static_cast<int>(color)];
}
constexpr Color getDarkColor(ItemColor color) {
  constexpr Color COLORS[] = {0,        0x008B8B, 0xCCCC00, 0xFF8C00, 0x006400,
                              0x8B0000, 0x800080, 0x8B8B8B, 0x191970, 0};
  return COLORS[static_cast<int>(color)];
}

// A light colour with a breath of the animal's: pure ones glare on the board. White for none.
constexpr Color breathOf(ItemColor color, double strength, Color light = WHITE) {
  if (color == ItemColor::NONE) return WHITE;
  const auto mix = [strength](std::uint32_t from, std::uint32_t to) {
    return static_cast<Color>(from + (static_cast<double>(to) - from) * strength + 0.5);
  };
  const Color tint = getColor(color);
  return mix(redOf(light), redOf(tint)) << 16 | mix(greenOf(light), greenOf(tint)) << 8 |
         mix(blueOf(light), blueOf(tint));
}

// In picture names. Blue and black begin alike.
constexpr char getLetter(ItemColor color) {
  return color == ItemColor::NONE ? '?' : color == ItemColor::BLACK ? 'k' : nameOf(color).front();
}

}  // namespace ravelo::ColorsView
