#include "ui/resources/ResourcesConfig.h"

#include "engine/core/Run.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr int DRAWN_WORLDS = 4;  // have pictures of their own; later ones borrow them

constexpr std::string_view SOUNDS[] = {
    "click",
    "window_open",
    "window_close",
    "settings_open",
    "settings_close",
    "start_melody",
    "star_achieved",
    "bonus_end",
    "shuffle",
    "combo_3",
    "combo_5",
    "combo_7",
    "fail_melody",
    "move_right",
    "move_wrong",
    "new_location",
    "target_achieved1",
    "target_achieved2",
    "target_achieved3",
    "target_achieved_all",
    "level_up_star1",
    "level_up_star2",
    "level_up_star3",
    "collect_crystal1",
    "collect_crystal2",
    "collect_crystal3",
    "collect_crystal4",
    "collect_crystal5",
    "collect_crystal6",
    "collect_crystal7",
    "collect_crystal8",
    "collect_crystal9",
    "collect_crystal10",
    "collect_crystal11",
    "collect_crystal12",
    "crystal_drop1",
    "crystal_drop2",
    "crystal_drop3",
    "crystal_drop_generator",
    "collect_striped",
    "collect_color_bomb",
    "collect_t_l_bomb",
    "collect_firefly",
    "activate_striped",
    "activate_t_l_bomb",
    "activate_two_color_bombs",
    "spawn_bush",
    "element_appearance",
    "activate_special_combo",
    "destroy_element",
    "destroy_color_bomb",
    "booster_pick",
    "booster_wand",
    "out_of_moves",
    "activate_firefly",
    "target_fly1",
    "target_fly2",
    "target_fly3",
    "wheel_sector",
    "wheel_prize",
    "wheel_button_stop",
    "color_bomb_tentacles",
    "win_melody",
    "map_new_level",
    "activate_coloring_bomb",
    "destroy_coloring_bomb",
    "coloring_bomb_fly",
    "break_battery",
    "collect_award",
    "collect_vip",
    "collect_ticket",
    "collect_paint",
    "bubble_blow",
    "move_camera",
    "cat1",
    "cat2",
    "cat3",
    "cat_hu",
    "cat_ouw",
    "cat_well",
    "purring_cat",
    "lion_singing1",
    "lion_singing2",
    "lion1",
    "lion2",
    "piggy_wow1",
    "piggy_wow2",
    "tile_crack1",
    "tile_crack2",
    "destroy_cloud",
};

}  // namespace

const ResourcesConfig::Packs ResourcesConfig::packUIAssets = {{"dialogs", "dialogs.pack"}};
const ResourcesConfig::Packs ResourcesConfig::packMainIngame = {{"ingame", "ingame.pack"}};
const ResourcesConfig::Packs ResourcesConfig::packMapAssets = {{"map", "map.pack"}};

ResourcesConfig::Packs ResourcesConfig::worldAssets(int world) {
  if (world < 1 || world > WORLDS) return {};
  const int drawn = world <= DRAWN_WORLDS ? world : 2 + (world - 2) % (DRAWN_WORLDS - 1);
  return {{"world_" + std::to_string(world), "world_" + std::to_string(drawn) + ".pack", false}};
}

// The boards of the first world stand at the evening fair, which is part of the game screen.
ResourcesConfig::Packs ResourcesConfig::levelPacks(int world) {
  auto packs = packUIAssets;
  packs.insert(packs.end(), packMainIngame.begin(), packMainIngame.end());
  const std::string place = "place_" + std::to_string(world);
  if (world >= 2 && world <= DRAWN_WORLDS) packs.push_back({place, place + ".pack", false});
  return packs;
}

ResourcesConfig::Packs ResourcesConfig::mapPacks(int world) {
  auto packs = packUIAssets;
  packs.insert(packs.end(), packMapAssets.begin(), packMapAssets.end());
  for (const AssetPack& pack : worldAssets(world))
    packs.push_back(pack);
  return packs;
}

ResourcesConfig::Packs ResourcesConfig::packExtraIngame() {
  if (!Run::device().files().installed.exists("packs/ingame_extra.pack")) return {};
  return {{"ingame_extra", "ingame_extra.pack", false}};
}

std::span<const std::string_view> ResourcesConfig::soundsForPreloading() {
  return SOUNDS;
}

}  // namespace ravelo
