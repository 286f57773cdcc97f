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

// In picture names. Blue and black begin alike.
constexpr char getLetter(ItemColor color) {
  return color == ItemColor::NONE ? '?' : color == ItemColor::BLACK ? 'k' : nameOf(color).front();
}

}  // namespace ravelo::ColorsView
