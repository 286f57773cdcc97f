#pragma once

#include <array>
#include <cstdint>
#include <string_view>

namespace ravelo {

// The colours of drops. Their order is the order in which a level takes its colours, and their number is
// what the search for matches works with.
enum class ItemColor : std::uint8_t { NONE, CYAN, YELLOW, ORANGE, GREEN, RED, PURPLE, BLUE, BLACK, FERN };

constexpr int DROP_COLOR_COUNT = 8;  // CYAN to BLACK; FERN colours only the fire-flies out of hidden boxes
constexpr int COLOR_ID_COUNT = 9;    // the drop colours and NONE

struct ColorTraits {
  std::string_view name;        // in levels, records and textures
  int code;                     // in tile maps; 0 where none stands for it
  std::string_view animalName;  // the picture on drops of this colour
};

constexpr std::array<ColorTraits, 10> COLOR_TRAITS{{
    {"", 0, ""},
    {"cyan", 10001, "monkey"},
    {"yellow", 10002, "chicken"},
    {"orange", 10003, "tiger"},
    {"green", 10004, "frog"},
    {"red", 10005, "pig"},
    {"purple", 10006, "hippo"},
    {"blue", 10007, "bear"},
    {"black", 10008, "crow"},
    {"fern", 0, ""},
}};

constexpr const ColorTraits& traits(ItemColor color) {
  return COLOR_TRAITS[static_cast<std::size_t>(color)];
}
constexpr std::string_view nameOf(ItemColor color) {
  return traits(color).name;
}
constexpr int idOf(ItemColor color) {
  return static_cast<int>(color);
}
constexpr ItemColor colorFromId(int id) {
  return id >= 1 && id <= DROP_COLOR_COUNT ? static_cast<ItemColor>(id) : ItemColor::NONE;
}

// Looks among the eight drop colours; NONE when there is no such colour.
constexpr ItemColor colorByName(std::string_view name) {
  for (int id = 1; id <= DROP_COLOR_COUNT; ++id)
    if (nameOf(colorFromId(id)) == name) return colorFromId(id);
  return ItemColor::NONE;
}
constexpr ItemColor colorByCode(int code) {
  return code > 10000 && code <= 10000 + DROP_COLOR_COUNT ? colorFromId(code - 10000) : ItemColor::NONE;
}

}  // namespace ravelo
