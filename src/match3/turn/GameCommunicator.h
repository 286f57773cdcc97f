#pragma once

#include <vector>

#include "match3/objects/BaseModel.h"

namespace ravelo {

class ActionStep;
struct DamageInfo;

// Hears of the board while a step is being computed, and may change the board and add records to the step.
// Modes, their behaviours and the special-drop schedules override what concerns them.
class GameListener {
 public:
  // An accepted swap: the two drops have changed places, and the move is spent by the first listener.
  virtual void onSuccessfulSwitch(ItemModel& /*master*/, ItemModel& /*slave*/, ActionStep&) {}
  virtual void onUnsuccessfulSwitch(ItemModel& /*master*/, ItemModel& /*slave*/, ActionStep&) {}
  // The booster that swaps two drops for free, before they change places.
  virtual void onSwap(ItemModel& /*master*/, ItemModel& /*slave*/, ActionStep&) {}

  virtual void onItemHit(ItemModel&, ActionStep&) {}      // before it loses a life
  virtual void onItemRemoved(ItemModel&, ActionStep&) {}  // destroyed and off the board
  virtual void onBlockerHit(BlockerModel&, ActionStep&) {}
  virtual void onBlockerRemoved(BlockerModel&, ActionStep&) {}
  virtual void onTileHit(const DamageInfo&, ActionStep&) {}  // a fire-fly dives, before it does damage

 protected:
  ~GameListener() = default;
};

// Tells the listeners of one level, in the order in which they came. That order is a rule: the game mode,
// the stone behaviour, the mode's own behaviours, and the special-drop schedules last.
class GameCommunicator {
 public:
  void addListener(GameListener& listener) {  // once more: it moves to the end
    removeListener(listener);
    _listeners.push_back(&listener);
  }
  void removeListener(GameListener& listener) { std::erase(_listeners, &listener); }
  void dispose() { _listeners.clear(); }

  void onSuccessfulSwitch(ItemModel& master, ItemModel& slave, ActionStep& step) {
    tell(&GameListener::onSuccessfulSwitch, master, slave, step);
  }
  void onUnsuccessfulSwitch(ItemModel& master, ItemModel& slave, ActionStep& step) {
    tell(&GameListener::onUnsuccessfulSwitch, master, slave, step);
  }
  void onSwap(ItemModel& master, ItemModel& slave, ActionStep& step) {
    tell(&GameListener::onSwap, master, slave, step);
  }
  void onItemHit(ItemModel& item, ActionStep& step) { tell(&GameListener::onItemHit, item, step); }
  void onItemRemoved(ItemModel& item, ActionStep& step) { tell(&GameListener::onItemRemoved, item, step); }
  void onBlockerHit(BlockerModel& hit, ActionStep& step) { tell(&GameListener::onBlockerHit, hit, step); }
  void onBlockerRemoved(BlockerModel& removed, ActionStep& step) {
    tell(&GameListener::onBlockerRemoved, removed, step);
  }
  void onTileHit(const DamageInfo& damage, ActionStep& step) { tell(&GameListener::onTileHit, damage, step); }

 private:
  template <class Event, class... Arguments>
  void tell(Event event, Arguments&... arguments) {
    for (GameListener* listener : _listeners)
      (listener->*event)(arguments...);
  }

  std::vector<GameListener*> _listeners;
};

}  // namespace ravelo
