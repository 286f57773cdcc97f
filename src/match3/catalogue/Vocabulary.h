#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

namespace ravelo {

// Names that levels, records, logs and reports spell out. Inside the rules they are enums.

// What a level asks of the player.
enum class LevelType : std::uint8_t {
  ON_SCORE,           // the plain mode: reach the first star score
  COLLECTOR,          // collect given counts of colours or drops
  BATTLE,             // two sides race to a common count
  COLLECT_CONTAINER,  // collect potions until the mist is gone
  GET_STUCK,          // free every stuck drop
  FIND_HIDDEN,        // uncover the hidden objects
  CLEAN_CELLS,        // clear every storm
  SPREAD_ALL,         // spread dust over every open cell
  CROSS_LINE,         // bring the bubbles to the save lines
  CLEAN_TILES,        // clear every vine
  NONE                // a level that names no type cannot be played
};
inline constexpr std::array LEVEL_TYPE_NAMES = std::to_array<std::string_view>(
    {"on_score", "collector", "battle", "collect_container", "get_stuck", "find_hidden", "clean_cells",
     "spread_all", "cross_line", "clean_tiles"});
static_assert(LEVEL_TYPE_NAMES.size() == static_cast<std::size_t>(LevelType::NONE),
              "each LevelType has its name in LEVEL_TYPE_NAMES, in the same order");
namespace LevelTypes {
inline constexpr auto ALL = std::span(LEVEL_TYPE_NAMES).subspan<1>();  // those that a level may name
}

// Why a level ended.
enum class EndGameType : std::uint8_t {
  NONE,
  END_GAME_WIN,
  END_GAME_LOSE_MOVE,
  END_GAME_NO_POSSIBLES,
  END_GAME_SURRENDER
};
constexpr std::array<std::string_view, 5> END_GAME_TYPE_NAMES{"", "end_game_win", "end_game_lose_move",
                                                              "end_game_no_possibles", "end_game_surrender"};

// What happened on the board: the kind of an action record.
enum class DropActionType : std::uint8_t {
  MOVE_VERTICAL,
  MOVE_DIAGONAL,
  MOVE_PORTAL,
  SPAWN,
  JUMP,
  SWAP,
  WRONG_SWAP,
  SIMPLE_COMBINATION,
  TRANSFORM_COMBINATION,
  DESTROY,
  BOOSTER_DESTROY,
  MIX,
  TRANSFORM,
  SILENT_TRANSFORM,
  FIRE_FLY_MOVE,
  FIRE_FLY_DIVE,
  SPAWN_DUST,
  SPAWN_VINE,
  SPAWN_CLOUD,
  GROW_CLOUD,
  COLLECT_ITEM,
  COLLECT_POTION,
  COLLECT_BUBBLE,
  COLLECT_STUCK,
  COLLECT_HIDDEN,
  BREAK_POTION,
  OPEN_BOX_WITH_BUGS,
  ADD_MOVES,
  AUTOCOMPLETE,
  SHUFFLE,
  FLOOD_ROW,
  MOVE_CAMERA,
  // No rule of today's levels writes these.
  SPLASH_CELL,
  MASS_DESTROY,
  SPAWN_INFECTION,
  ACTION_COUNT
};
constexpr std::array<std::string_view, 35> DROP_ACTION_TYPE_NAMES{
    "move_vertical",
    "move_diagonal",
    "move_portal",
    "spawn",
    "jump",
    "swap",
    "wrong_swap",
    "simple_combination",
    "transform_combination",
    "destroy",
    "booster_destroy",
    "mix",
    "transform",
    "silent_transform",
    "fire_fly_move",
    "fire_fly_dive",
    "spawn_dust",
    "spawn_vine",
    "spawn_cloud",
    "grow_cloud",
    "collect_item",
    "collect_potion",
    "collect_bubble",
    "collect_stuck",
    "collect_hidden",
    "break_potion",
    "open_box_with_bugs",
    "change_moves",
    "autocomplete",
    "shuffle",
    "flood",
    "move_camera",
    "splash_cell",
    "mass_destroy",
    "spawn_infection",
};
static_assert(DROP_ACTION_TYPE_NAMES.size() == static_cast<std::size_t>(DropActionType::ACTION_COUNT),
              "each DropActionType has its name in DROP_ACTION_TYPE_NAMES, in the same order");
inline constexpr std::array MOVE_ACTIONS{DropActionType::MOVE_VERTICAL, DropActionType::MOVE_DIAGONAL,
                                         DropActionType::MOVE_PORTAL};

// The boosters that are used on the board.
enum class BoosterType : std::uint8_t { NONE, PICK, BOMB, COLOR_BOMB, SWAP, COUNT };
constexpr std::array<std::string_view, 5> BOOSTER_TYPE_NAMES{"", "gb_pick", "gb_bomb", "gb_color_bomb",
                                                             "gb_swap"};
static_assert(BOOSTER_TYPE_NAMES.size() == static_cast<std::size_t>(BoosterType::COUNT),
              "each BoosterType has its name in BOOSTER_TYPE_NAMES, in the same order");

// Two special drops swapped together; in the mixes named ACTIVATE only one of the two is special. The
// strongest mix comes first: a pair fires the first one that fits.
enum class MixType : std::uint8_t {
  DOUBLE_PAINT,
  PAINT_PLUS_COLOR_BOMB,
  DOUBLE_COLOR_BOMB,
  PAINT_PLUS_BOMB,
  PAINT_PLUS_STRIPE,
  PAINT_PLUS_FIREFLY,
  BOMB_PLUS_COLOR_BOMB,
  STRIPE_PLUS_COLOR_BOMB,
  FIREFLY_PLUS_COLOR_BOMB,
  STRIPE_PLUS_BOMB,
  DOUBLE_BOMB,
  PAINT_ACTIVATE,
  COLOR_BOMB_ACTIVATE,
  DOUBLE_STRIPE,
  FIREFLY_PLUS_BOMB,
  FIREFLY_PLUS_STRIPE,
  DOUBLE_FIREFLY,
  NONE
};

constexpr std::string_view nameOf(LevelType type) {
  return type == LevelType::NONE ? std::string_view() : LEVEL_TYPE_NAMES[static_cast<std::size_t>(type)];
}
constexpr std::string_view nameOf(EndGameType type) {
  return END_GAME_TYPE_NAMES[static_cast<std::size_t>(type)];
}
constexpr std::string_view nameOf(DropActionType type) {
  return DROP_ACTION_TYPE_NAMES[static_cast<std::size_t>(type)];
}
constexpr std::string_view nameOf(BoosterType type) {
  return BOOSTER_TYPE_NAMES[static_cast<std::size_t>(type)];
}

// NONE for any other name.
constexpr LevelType levelTypeByName(std::string_view name) {
  for (std::size_t i = 0; i < LEVEL_TYPE_NAMES.size(); ++i)
    if (LEVEL_TYPE_NAMES[i] == name) return static_cast<LevelType>(i);
  return LevelType::NONE;
}
constexpr BoosterType boosterTypeByName(std::string_view name) {
  for (std::size_t i = 1; i < BOOSTER_TYPE_NAMES.size(); ++i)
    if (BOOSTER_TYPE_NAMES[i] == name) return static_cast<BoosterType>(i);
  return BoosterType::NONE;
}

}  // namespace ravelo
