#include "board/view/Assets.h"

#include <algorithm>
#include <iterator>

#include "base/Text.h"
#include "base/Value.h"
#include "match3/catalogue/ItemColor.h"
#include "match3/catalogue/ObjectType.h"
#include "match3/catalogue/Vocabulary.h"

namespace ravelo {

namespace {

struct Row {
  std::string_view code, picture;
};

constexpr Row BOOSTER_ICONS[] = {
    {"gb_pick", "icon_gb_pick"},
    {"gb_swap", "icon_gb_swap"},
    {"gb_bomb", "icon_gb_bomb"},
    {"gb_color_bomb", "icon_gb_color_bomb"},
    {"sb_fly", "icon_fly"},
    {"sb_color_bomb", "icon_color_bomb"},
    {"sb_paint", "icon_paint"},
    {"pfb_fly", "icon_fly"},
    {"pfb_color_bomb", "icon_color_bomb"},
    {"pfb_paint", "icon_paint"},
    {"pfb_stripe", "icon_vertical"},
    {"pfb_bomb", "icon_bomb"},
    {"extra_moves_5", "icon_extra_moves_5"},
    {"extra_moves_15", "icon_extra_moves_15"},
    {"extra_moves_50", "icon_extra_moves_50"},
    {"unlimited_lives", "icon_unlimited_lives"},
};
constexpr Row BOOSTER_BUTTONS[] = {
    {"gb_pick", "booster_pick_btn"}, {"gb_swap", "booster_swap_btn"},
    {"gb_bomb", "booster_bomb_btn"}, {"gb_color_bomb", "booster_color_bomb_btn"},
    {"sb_fly", "sb_fly_btn"},        {"sb_color_bomb", "sb_color_bomb_btn"},
    {"sb_paint", "sb_paint_btn"},
};
constexpr Row DROP_ICONS[] = {
    {"paint", "icon_paint"},     {"color_bomb", "icon_color_bomb"}, {"bomb", "icon_bomb"},
    {"fly", "icon_fly"},         {"horizontal", "icon_horizontal"}, {"vertical", "icon_vertical"},
    {"stripe", "icon_vertical"},
};

// Blockers at rest, by their family. "{0}" is the number of lives. The others are called after it:
// "sand3_idle".
constexpr Row BLOCKER_PICTURES[] = {
    {"anti_move", "anti_move_idle"},
    {"vine_1", "root1_idle"},
    {"vine_2", "root2_idle"},
    {"dust", "dust_idle"},
    {"black_storm", "black_speakers1_idle"},
    {"white_storm", "white_speakers{0}_idle"},
    {"hidden_target", "hidden_target_2x1_idle"},
    {"hidden_fly", "hidden_fly_1x2_idle"},
};

template <std::size_t SIZE>
std::string find(const Row (&rows)[SIZE], std::string_view code) {
  const Row* row = std::ranges::find(rows, code, &Row::code);
  return row == std::end(rows) ? std::string() : std::string(row->picture);
}

std::string levelIcon(std::string_view type, std::string_view size) {
  if (std::ranges::find(LevelTypes::ALL, type) == LevelTypes::ALL.end()) return {};
  const auto icon = std::string("level_icon_").append(type);
  return type == nameOf(LevelType::CLEAN_TILES) ? icon + std::string(size) : icon;
}

}  // namespace

std::string Assets::getBoosterIcon(std::string_view code) {
  return find(BOOSTER_ICONS, code);
}

std::string Assets::getBoosterButton(std::string_view code) {
  return find(BOOSTER_BUTTONS, code);
}

std::string Assets::getBoosterCursor(std::string_view code) {
  return code.starts_with("gb_") ? getBoosterIcon(code) : "";  // the others are never aimed
}

std::string Assets::getItemIcon(std::string_view name) {
  const std::string icon = getItemIconByColor(name);
  return icon.empty() ? getItemIconByType(name) : icon;
}

std::string Assets::getItemIconByColor(std::string_view color) {
  return colorByName(color) == ItemColor::NONE ? "" : std::string("color_icon_").append(color);
}

std::string Assets::getItemIconByType(std::string_view type) {
  return find(DROP_ICONS, type);
}

std::string Assets::getBlockerPicture(const ObjectTraits& blocker) {
  const auto family = nameOf(blocker.rootType);
  const std::string own = find(BLOCKER_PICTURES, family);
  return Text::replaceAll(own.empty() ? std::string(family) + "{0}_idle" : own, "{0}",
                          std::to_string(blocker.lives));
}

std::string Assets::getLevelIconNameByType(std::string_view type) {
  return levelIcon(type, "_big");
}

std::string Assets::getLevelTargetIconName(std::string_view type) {
  return levelIcon(type, "_small");
}

std::string Assets::getMikeByPlace(int place) {
  constexpr std::string_view MEDALS[] = {"mike_gold", "mike_silver", "mike_bronze"};
  return place >= 1 && place <= 3 ? std::string(MEDALS[place - 1]) : "";
}

std::string Assets::getPackIconByName(std::string_view name) {
  const Value kind = std::string(name.substr(name.rfind('_') + 1));
  return "special_pack_" + std::to_string(kind.toInt());
}

}  // namespace ravelo
