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
  void addListener(GameListener& listener);  // once more: it moves to the end
  void removeListener(GameListener& listener);
  void dispose() { _listeners.clear(); }

  void onSuccessfulSwitch(ItemModel& master, ItemModel& slave, ActionStep& step);
  void onUnsuccessfulSwitch(ItemModel& master, ItemModel& slave, ActionStep& step);
  void onSwap(ItemModel& master, ItemModel& slave, ActionStep& step);
  void onItemHit(ItemModel& item, ActionStep& step);
  void onItemRemoved(ItemModel& item, ActionStep& step);
  void onBlockerHit(BlockerModel& blocker, ActionStep& step);
  void onBlockerRemoved(BlockerModel& blocker, ActionStep& step);
  void onTileHit(const DamageInfo& damage, ActionStep& step);

 private:
  std::vector<GameListener*> _listeners;
};

}  // namespace ravelo
