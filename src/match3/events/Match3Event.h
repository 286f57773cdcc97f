#pragma once

#include <cstdint>
#include <functional>
#include <string_view>
#include <variant>

#include "match3/board/FieldCoord.h"
#include "match3/catalogue/ItemColor.h"
#include "match3/catalogue/ObjectType.h"
#include "match3/catalogue/Vocabulary.h"

namespace ravelo {

struct ActionData;

// What the rules, the animations and the panels of a level tell each other.
enum class Match3EventType : std::uint8_t {
  RIGHT_TAP,
  WRONG_TAP,
  RIGHT_MOVE,
  WRONG_MOVE,
  RIGHT_MOVE_END,
  WRONG_MOVE_END,
  INGAME_HELP_TUTORIAL_SHOWED,
  BEGIN_MOVE,
  END_MOVE,
  NEXT_MOVE,
  DO_MOVE,
  ADD_SCORE,
  REDRAW_CELL,
  DROP_CLICK,
  BLOCKER_CLICK,
  FIELD_INIT_COMPLETED,
  BREAK_STORM,
  DESTROY_VINE,
  SPAWN_VINE,
  DUST_EXPAND,
  CLEAR_JELLY,
  CHANGE_CELL_TYPE,
  AUTOCOMPLETE,
  ON_GAME_WIN,
  END_GAME,
  ON_BUY_MOVES,
  ON_GIVE_UP,
  ON_OUT_OF_MOVES,
  ON_USE_INGAME_BOOSTER,
  BRUTE_SEND_DATA,
  BRUTE_EMULATION_END,
  DEBUG_MESSAGE,
  COLLECT_POTION,
  COLLECT_BUBBLE,
  COLLECT_STUCK,
  COLLECT_HIDDEN,
  COLLECT_ITEM,
  SPAWN_CLOUD,
  DAMAGE_CLOUD,
  UPDATE_SCORE,
  UPDATE_MOVES,
  UPDATE_TARGETS,
  ON_SUCCESSFUL_SWITCH,
  ON_CASCADE_COMBO,
  COUNT
};

// COLLECT_*, and the UPDATE_TARGETS that follows a COLLECT_ITEM.
struct CollectedObject {
  ItemColor color;
  ObjectType type;
};

// END_GAME.
struct GameEnd {
  bool win;
  EndGameType reason;
};

// UPDATE_MOVES. The panel calls back when it has shown moves that were added.
struct MovesChange {
  std::function<void()> callback;
  bool cheat = false;
};

// DEBUG_MESSAGE: a line for the game's log.
struct DebugMessage {
  std::string_view type;  // "[INFO]", "[WARNING]" or "[ERROR]"
  std::string_view message;
};

struct Match3Event {
  // ADD_SCORE carries its points. DESTROY_VINE, SPAWN_VINE, DUST_EXPAND, SPAWN_CLOUD, DAMAGE_CLOUD and
  // ON_CASCADE_COMBO carry their record. DROP_CLICK and BLOCKER_CLICK carry their cell.
  using Data = std::variant<std::monostate, int, const ActionData*, CollectedObject, GameEnd, MovesChange,
                            DebugMessage, FieldCoord>;

  Match3EventType type;
  Data data;

  // None when the event carries something else.
  template <class Payload>
  const Payload* get() const {
    return std::get_if<Payload>(&data);
  }
};

}  // namespace ravelo
