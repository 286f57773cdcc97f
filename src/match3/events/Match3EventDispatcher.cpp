#include "match3/events/Match3EventDispatcher.h"

#include <algorithm>

namespace ravelo {

namespace {
constexpr std::array<std::string_view, MATCH3_EVENT_TYPE_COUNT> NAMES{
    "Match3EventType::RIGHT_TAP",
    "Match3EventType::WRONG_TAP",
    "Match3EventType::RIGHT_MOVE",
    "Match3EventType::WRONG_MOVE",
    "Match3EventType::RIGHT_MOVE_END",
    "Match3EventType::WRONG_MOVE_END",
    "Match3EventType::INGAME_HELP_TUTORIAL_SHOWED",
    "Match3EventType::BEGIN_MOVE",
    "Match3EventType::END_MOVE",
    "Match3EventType::NEXT_MOVE",
    "Match3EventType::DO_MOVE",
    "Match3EventType::ADD_SCORE",
    "Match3EventType::REDRAW_CELL",
    "Match3EventType::DROP_CLICK",
    "Match3EventType::BLOCKER_CLICK",
    "Match3EventType::FIELD_INIT_COMPLETED",
    "Match3EventType::BREAK_STORM",
    "Match3EventType::DESTROY_VINE",
    "Match3EventType::SPAWN_VINE",
    "Match3EventType::DUST_EXPAND",
    "Match3EventType::CLEAR_JELLY",
    "Match3EventType::CHANGE_CELL_TYPE",
    "Match3EventType::AUTOCOMPLETE",
    "Match3EventType::ON_GAME_WIN",
    "Match3EventType::END_GAME",
    "Match3EventType::ON_BUY_MOVES",
    "Match3EventType::ON_GIVE_UP",
    "Match3EventType::ON_OUT_OF_MOVES",
    "Match3EventType::ON_USE_INGAME_BOOSTER",
    "Match3EventType::BRUTE_SEND_DATA",
    "Match3EventType::BRUTE_EMULATION_END",
    "Match3EventType::DEBUG_MESSAGE",
    "Match3EventType::COLLECT_POTION",
    "Match3EventType::COLLECT_BUBBLE",
    "Match3EventType::COLLECT_STUCK",
    "Match3EventType::COLLECT_HIDDEN",
    "Match3EventType::COLLECT_ITEM",
    "Match3EventType::SPAWN_CLOUD",
    "Match3EventType::DESTROY_CLOUD",
    "Match3EventType::UPDATE_SCORE",
    "Match3EventType::UPDATE_MOVES",
    "Match3EventType::UPDATE_TARGETS",
    "Match3EventType::ON_SUCCESSFUL_SWITCH",
    "Match3EventType::ON_CASCADE_COMBO",
};
}  // namespace

std::string_view nameOf(Match3EventType type) {
  return NAMES[static_cast<std::size_t>(type)];
}

void Match3EventDispatcher::add(Match3EventType type, Listener listener) {
  List list = hasEventListener(type) ? *_lists[index(type)] : List();
  std::erase_if(list, [](const Listener& other) { return other.life.expired(); });
  for (const Listener& other : list)
    if (other.owner == listener.owner && other.call == listener.call) return;
  const auto place = std::find_if(list.begin(), list.end(),
                                  [&](const Listener& other) { return other.priority < listener.priority; });
  list.insert(place, std::move(listener));
  replace(type, std::move(list));
}

void Match3EventDispatcher::remove(Match3EventType type, const void* owner, Call method) {
  if (!hasEventListener(type)) return;
  List list = *_lists[index(type)];
  std::erase_if(list, [&](const Listener& other) {
    return other.life.expired() || (other.owner == owner && other.call == method);
  });
  replace(type, std::move(list));
}

void Match3EventDispatcher::replace(Match3EventType type, List list) {
  _lists[index(type)] = list.empty() ? nullptr : std::make_shared<const List>(std::move(list));
}

void Match3EventDispatcher::deliver(const Match3Event& event) {
  const std::shared_ptr<const List> list = _lists[index(event.type)];
  for (const Listener& listener : *list)
    if (!listener.life.expired()) listener.call(listener.owner, event);
}

}  // namespace ravelo
