#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "match3/board/FieldCoord.h"
#include "match3/objects/BaseModel.h"

namespace ravelo {

class ActionStep;
class Match3Logic;

// A fire-fly on its way to the cell that it will dive on.
struct FireFlyData {
  std::int32_t id = 0;
  ObjectType type = ObjectType::DEFAULT;  // what it carries: DEFAULT, FLY, BOMB or a stripe
  ItemColor color = ItemColor::NONE;
  bool dust = false;  // it carries magic dust
  int x = 0, y = 0;   // the cell that it is over
  int fromX = 0, fromY = 0, toX = 0, toY = 0;
  int step = 0, initialCount = 0;   // steps left, and at the start of this flight
  ItemModel* markedItem = nullptr;  // a goal drop that it follows

  void flyTo(FieldCoord target);  // from where it is now
  void nextStep();

 private:
  int positionBetween(int from, int to) const;
};

// Keeps the level's fire-flies from their launch to their dive.
class FireFlyManager {
 public:
  explicit FireFlyManager(Match3Logic& level) : _level(level) {}

  void takeOff(FieldCoord from, ObjectType type, ItemColor color, bool dust);
  // An opened box: one fire-fly from each of its cells, one a step, in this order.
  void addSprayer(std::vector<FieldCoord> cells);
  void clear();  // boxes that are open stay so

  // The fleet's parts of a physics step, in the order in which they come.
  void trackMarkedTargets();
  void moveToDive();
  std::optional<FireFlyData> getNextDiver();
  void tick(ActionStep& step);

 private:
  void launchFromSprayers();
  void findTargets();

  Match3Logic& _level;
  std::vector<FireFlyData> _takeOff, _flying, _diving;  // each oldest first
  std::vector<std::vector<FieldCoord>> _sprayers;       // never an empty one
  std::int32_t _lastId = 0;
};

}  // namespace ravelo
