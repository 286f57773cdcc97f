#include "match3/turn/GameCommunicator.h"

#include <algorithm>

namespace ravelo {

void GameCommunicator::addListener(GameListener& listener) {
  removeListener(listener);
  _listeners.push_back(&listener);
}

void GameCommunicator::removeListener(GameListener& listener) {
  std::erase(_listeners, &listener);
}

void GameCommunicator::onSuccessfulSwitch(ItemModel& master, ItemModel& slave, ActionStep& step) {
  for (GameListener* listener : _listeners)
    listener->onSuccessfulSwitch(master, slave, step);
}
void GameCommunicator::onUnsuccessfulSwitch(ItemModel& master, ItemModel& slave, ActionStep& step) {
  for (GameListener* listener : _listeners)
    listener->onUnsuccessfulSwitch(master, slave, step);
}
void GameCommunicator::onSwap(ItemModel& master, ItemModel& slave, ActionStep& step) {
  for (GameListener* listener : _listeners)
    listener->onSwap(master, slave, step);
}
void GameCommunicator::onItemHit(ItemModel& item, ActionStep& step) {
  for (GameListener* listener : _listeners)
    listener->onItemHit(item, step);
}
void GameCommunicator::onItemRemoved(ItemModel& item, ActionStep& step) {
  for (GameListener* listener : _listeners)
    listener->onItemRemoved(item, step);
}
void GameCommunicator::onBlockerHit(BlockerModel& blocker, ActionStep& step) {
  for (GameListener* listener : _listeners)
    listener->onBlockerHit(blocker, step);
}
void GameCommunicator::onBlockerRemoved(BlockerModel& blocker, ActionStep& step) {
  for (GameListener* listener : _listeners)
    listener->onBlockerRemoved(blocker, step);
}
void GameCommunicator::onTileHit(const DamageInfo& damage, ActionStep& step) {
  for (GameListener* listener : _listeners)
    listener->onTileHit(damage, step);
}

}  // namespace ravelo
