#pragma once

#include <algorithm>
#include <iterator>
#include <string_view>

#include "match3/objects/SpecElementVO.h"

namespace ravelo {

// What a booster puts on the board when a level begins.
struct StartBooster {
  std::string_view code;
  SpecElementVO drops;
};
constexpr StartBooster START_BOOSTERS[] = {{"sb_fly", {ObjectType::FLY, 3}},
                                           {"sb_color_bomb", {ObjectType::COLOR_BOMB, 1}},
                                           {"sb_paint", {ObjectType::PAINT, 1}}};

// None for a code that nobody knows.
constexpr const StartBooster* startBoosterByCode(std::string_view code) {
  const auto* row = std::ranges::find(START_BOOSTERS, code, &StartBooster::code);
  return row == std::end(START_BOOSTERS) ? nullptr : row;
}

}  // namespace ravelo
