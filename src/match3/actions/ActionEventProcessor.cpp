#include "match3/actions/ActionEventProcessor.h"

#include "match3/events/Match3EventDispatcher.h"
#include "match3/modes/GameModeBase.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

void ActionEventProcessor::dispatch(const ActionData& record) {
  Match3EventDispatcher& events = _level.events();
  const CollectedObject collected{record.color, record.type};
  switch (record.key) {
    case DropActionType::COLLECT_ITEM:
      events.dispatchEventWith(Match3EventType::COLLECT_ITEM, collected);
      break;
    case DropActionType::COLLECT_POTION:
      events.dispatchEventWith(Match3EventType::COLLECT_POTION, collected);
      break;
    case DropActionType::COLLECT_BUBBLE:
      events.dispatchEventWith(Match3EventType::COLLECT_BUBBLE, collected);
      break;
    case DropActionType::COLLECT_HIDDEN:
      events.dispatchEventWith(Match3EventType::COLLECT_HIDDEN, collected);
      break;
    case DropActionType::COLLECT_STUCK:
      events.dispatchEventWith(Match3EventType::COLLECT_STUCK, collected);
      break;
    case DropActionType::SPAWN_CLOUD:
      events.dispatchEventWith(Match3EventType::SPAWN_CLOUD, &record);
      break;
    case DropActionType::SPAWN_VINE:  // one that grows over a drop is no new goal
      if (record.type == ObjectType::VINE_1) events.dispatchEventWith(Match3EventType::SPAWN_VINE, &record);
      break;
    case DropActionType::SPAWN_DUST:
      events.dispatchEventWith(Match3EventType::DUST_EXPAND, &record);
      break;
    case DropActionType::DESTROY:
      if (record.type == ObjectType::BLACK_STORM || record.type == ObjectType::WHITE_STORM)
        events.dispatchEventWith(Match3EventType::DAMAGE_CLOUD, &record);
      else if (record.type == ObjectType::VINE_1)
        events.dispatchEventWith(Match3EventType::DESTROY_VINE, &record);
      break;
    case DropActionType::ADD_MOVES:
      _level.gameMode().addMoves(-record.step);
      break;
    default:
      break;
  }
  if (record.score != 0) events.dispatchEventWith(Match3EventType::ADD_SCORE, int{record.score});
}

}  // namespace ravelo
