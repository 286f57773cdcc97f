/*
 * Turns the names of level types, colours and drops into names of pictures, by fixed prefixes or a
 * small table, with an empty string for a name that has none.
 */
#include "screens/game/Assets.h"

#include <algorithm>

#include "match3/catalogue/Vocabulary.h"

namespace ravelo {

namespace {

constexpr std::string_view COLORS[] = {"cyan", "yellow", "orange", "green", "red", "purple", "blue", "black"};
constexpr struct {
  std::string_view type, icon;
} DROPS[] = {
    {"paint", "icon_paint"},     {"color_bomb", "icon_color_bomb"}, {"bomb", "icon_bomb"},
    {"fly", "icon_fly"},         {"horizontal", "icon_horizontal"}, {"vertical", "icon_vertical"},
    {"stripe", "icon_vertical"},
};

// Levels played for score have no picture, and a name missing from LEVEL_TYPE_NAMES gives none
// either, so no made-up picture name gets out. Only CLEAN_TILES comes in two sizes; for the other
// types both public functions return the same name.
std::string levelIcon(std::string_view type, std::string_view size) {
  if (type == nameOf(LevelType::ON_SCORE)) return {};
  const auto& types = LEVEL_TYPE_NAMES;
  if (std::find(types.begin(), types.end(), type) == types.end()) return {};
  const auto name = std::string("level_icon_").append(type);
  return type == nameOf(LevelType::CLEAN_TILES) ? name + "_" + std::string(size) : name;
}

}  // namespace

std::string Assets::getLevelIconNameByType(std::string_view type) {
  return levelIcon(type, "big");
}

std::string Assets::getTargetIconNameByType(std::string_view type) {
  return levelIcon(type, "small");
}

std::string Assets::getDropIconName(std::string_view name) {
  // Colours follow a pattern, "red" gives "color_icon_red", while drops need the table, where
  // "stripe" shares the picture of "vertical".
  if (std::find(std::begin(COLORS), std::end(COLORS), name) != std::end(COLORS))
    return std::string("color_icon_").append(name);
  for (const auto& drop : DROPS)
    if (drop.type == name) return std::string(drop.icon);
  return {};
}

}  // namespace ravelo
