#pragma once

#include <cstdint>

namespace ravelo {

// The shapes of damage. One row each in DamageMap.cpp says which cells a shape covers, which objects it
// takes there, what stops it and what it does to them.
enum class DamageMapKind : std::uint8_t {
  // What an object reaches when it is hit. Fire-flies dive with the map of the drop that they carry, and some
  // mixes and boosters blow like a special drop.
  ACTIVATE,
  ACTIVATE_HORIZONTAL_STRIPE,
  ACTIVATE_VERTICAL_STRIPE,
  ACTIVATE_BOMB,
  ACTIVATE_BIG_BOMB,
  ACTIVATE_HIDDEN,
  ACTIVATE_PAINT,
  ACTIVATE_COLOR_BOMB,
  ACTIVATE_TIMED,  // all drops whose countdown has run out
  // Around a destroyed and around a matched drop.
  SPLASH,
  MATCHING_SPLASH,
  // Mixes.
  STRIPE_CROSS,
  TRIPLE_STRIPE_CROSS,
  FULL,
  DOUBLE_FULL,
  COLOR,
  PAINT,
  FULL_PAINT,
  TRANSFORM_AND_PAINT,
  TRANSFORM,
  TAKE_OFF,
  // The booster that takes a colour.
  COLOR_BOOSTER,
  COUNT
};

}  // namespace ravelo
