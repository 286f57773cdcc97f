#pragma once

#include <string>
#include <string_view>

// Names of the sound files, without folder and ending.
namespace ravelo::SoundNames {

inline constexpr std::string_view SILENCE = "silence";  // plays nothing

// Music and melodies.
inline constexpr std::string_view MUSIC_IN_GAME = "in_game_track";  // see musicOfLevels
inline constexpr std::string_view MUSIC_ON_MAP = "lobby_music";
inline constexpr std::string_view BONUS_MELODY = "bonus_melody";
inline constexpr std::string_view BONUS_END = "bonus_end";
inline constexpr std::string_view START_MELODY = "start_melody";
inline constexpr std::string_view WIN_MELODY = "win_melody";
inline constexpr std::string_view FAIL_MELODY = "fail_melody";

// Dialogs and the map.
inline constexpr std::string_view CLICK = "click";
inline constexpr std::string_view WINDOW_OPEN = "window_open";
inline constexpr std::string_view WINDOW_CLOSE = "window_close";
inline constexpr std::string_view NEW_LOCATION = "new_location";
inline constexpr std::string_view MAP_NEW_LEVEL = "map_new_level";
inline constexpr std::string_view SETTINGS_OPEN = "settings_open";
inline constexpr std::string_view SETTINGS_CLOSE = "settings_close";
inline constexpr std::string_view WHEEL_SECTOR = "wheel_sector";
inline constexpr std::string_view WHEEL_PRIZE = "wheel_prize";
inline constexpr std::string_view WHEEL_BUTTON_STOP = "wheel_button_stop";

// Stars and goals.
inline constexpr std::string_view STAR_ACHIEVED = "star_achieved";
inline constexpr std::string_view TARGET_ACHIEVED = "target_achieved";  // with 1 to 3
inline constexpr std::string_view TARGET_ACHIEVED_ALL = "target_achieved_all";
inline constexpr std::string_view LEVEL_UP_STAR = "level_up_star";  // with 1 to 3
inline constexpr std::string_view TARGET_FLY = "target_fly";        // with 1 to 3
inline constexpr std::string_view OUT_OF_MOVES = "out_of_moves";

// The board.
inline constexpr std::string_view MOVE_RIGHT = "move_right";
inline constexpr std::string_view MOVE_WRONG = "move_wrong";
inline constexpr std::string_view SHUFFLE = "shuffle";
inline constexpr std::string_view COMBO = "combo_";  // with 3, 5 or 7
inline constexpr std::string_view MOVE_CAMERA = "move_camera";
inline constexpr std::string_view CRYSTAL_DROP_GENERATOR = "crystal_drop_generator";
inline constexpr std::string_view COLLECT_CRYSTAL = "collect_crystal";  // with 1 to 12
inline constexpr std::string_view CRYSTAL_DROP = "crystal_drop";        // with 1 to 3
inline constexpr std::string_view COLLECT_STRIPED = "collect_striped";
inline constexpr std::string_view COLLECT_COLOR_BOMB = "collect_color_bomb";
inline constexpr std::string_view COLLECT_TL_BOMB = "collect_t_l_bomb";
inline constexpr std::string_view COLLECT_FIREFLY = "collect_firefly";
inline constexpr std::string_view COLLECT_PAINT = "collect_paint";
inline constexpr std::string_view COLLECT_TICKET = "collect_ticket";
inline constexpr std::string_view COLLECT_VIP = "collect_vip";
inline constexpr std::string_view COLLECT_AWARD = "collect_award";
inline constexpr std::string_view BREAK_BATTERY = "break_battery";
inline constexpr std::string_view BUBBLE_BLOW = "bubble_blow";
inline constexpr std::string_view ACTIVATE_STRIPED = "activate_striped";
inline constexpr std::string_view ACTIVATE_T_L_BOMB = "activate_t_l_bomb";
inline constexpr std::string_view ACTIVATE_TWO_COLOR_BOMB = "activate_two_color_bombs";
inline constexpr std::string_view ACTIVATE_SPECIAL_COMBO = "activate_special_combo";
inline constexpr std::string_view ACTIVATE_COLORING_BOMB = "activate_coloring_bomb";
inline constexpr std::string_view ACTIVATE_FIREFLY = "activate_firefly";
inline constexpr std::string_view DESTROY_ELEMENT = "destroy_element";
inline constexpr std::string_view DESTROY_COLOR_BOMB = "destroy_color_bomb";
inline constexpr std::string_view DESTROY_COLORING_BOMB = "destroy_coloring_bomb";
inline constexpr std::string_view DESTROY_CLOUD = "destroy_cloud";
inline constexpr std::string_view COLOR_BOMB_TENTACLES = "color_bomb_tentacles";
inline constexpr std::string_view COLORING_BOMB_FLY = "coloring_bomb_fly";
inline constexpr std::string_view SPAWN_BUSH = "spawn_bush";
inline constexpr std::string_view BONUS_ELEMENT_APPEARANCE = "element_appearance";
inline constexpr std::string_view BOOSTER_PICK = "booster_pick";
inline constexpr std::string_view BOOSTER_WAND = "booster_wand";
inline constexpr std::string_view TILE_CRACK_1 = "tile_crack1";
inline constexpr std::string_view TILE_CRACK_2 = "tile_crack2";

// The animals beside the board.
inline constexpr std::string_view PURRING_CAT = "purring_cat";
inline constexpr std::string_view CAT = "cat";  // with 1 to 3
inline constexpr std::string_view CAT_1 = "cat1";
inline constexpr std::string_view CAT_2 = "cat2";
inline constexpr std::string_view CAT_3 = "cat3";
inline constexpr std::string_view CAT_HU = "cat_hu";
inline constexpr std::string_view CAT_OUW = "cat_ouw";
inline constexpr std::string_view CAT_WELL = "cat_well";
inline constexpr std::string_view LION_SINGING_1 = "lion_singing1";
inline constexpr std::string_view LION_SINGING_2 = "lion_singing2";
inline constexpr std::string_view LION_1 = "lion1";
inline constexpr std::string_view LION_2 = "lion2";
inline constexpr std::string_view PIGGY_WOW_1 = "piggy_wow1";
inline constexpr std::string_view PIGGY_WOW_2 = "piggy_wow2";

// Seconds: the longest of the small random delays that keep equal sounds apart.
inline constexpr double SOUND_DELAY = 0.2;

// Each place behind the board has its tune.
std::string musicOfLevels(int world);

// One of several, drawn anew at each call: keep the name if the sound is to be stopped.
std::string randomCat();
std::string randomTargetFly();
std::string randomTargetAchieved();

}  // namespace ravelo::SoundNames
