#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "match3/spawn/SpawnPoint.h"

namespace ravelo {

class ActionStep;
class CellModel;
class FieldModel;
class Match3Logic;
class SeededRand;
struct ItemModel;

// A drop that shall come in at some spawn point.
struct DropSpawnRequest {
  ObjectType type = ObjectType::DEFAULT;
  int spawnDelay = 0;  // falls with each serving point; due below 0
  ItemColor excludedColor = ItemColor::NONE;
};

// A drop of the first board that still needs a colour.
struct StartDrop {
  ObjectType type;
  int x, y;
};

// Puts new drops on the board: one a step at each free spawn point, requested specials before plain drops.
class SpawnPointManager {
 public:
  SpawnPointManager(Match3Logic& level, SeededRand& random);

  void setSpawnPointsInField();
  void update(ActionStep& step);  // once in every physics step

  // The queue of requests, oldest first.
  void requestItemOnTop(DropSpawnRequest request) { _itemRequestQueue.push_back(request); }
  void removeRequestedSpawnsOfType(ObjectType type);
  int getNumberOfItemRequestsOfType(ObjectType type) const;
  // Switches a kind of drop on or off at every spawn point.
  void activateAmmunitionOfType(ObjectType type);
  void deactivateAmmunitionOfType(ObjectType type);
  // Nothing comes in at this cell any more.
  void clearItemCannonsAtCoord(FieldCoord coord);

  // The drop in the cell becomes one of the type; an empty cell gets a new one.
  ItemModel& replaceItemAtCoordWithNewItemType(CellModel& cell, ObjectType type, ActionStep& step);

  // Colours the drops of the first board so that none completes a line of three or a square.
  void setStartDropsOnField(std::vector<StartDrop> drops, bool useCompactGroup);

 private:
  void shortenEndCascade();
  void refresh(SpawnPoint& point) const;
  void serve(SpawnPoint& point, CellModel& cell, ActionStep& step);
  ItemModel& spawn(CellModel& cell, ObjectType type, ItemColor color, ActionStep& step);

  void fillRandom(std::span<const StartDrop> drops);
  void fillCompact(std::vector<StartDrop>& drops);
  void fillGroup(std::span<const StartDrop> group, ItemColor groupColor);
  void place(const StartDrop& drop, ItemColor color);
  ItemColor firstFittingColor(int x, int y) const;
  bool completesMatch(int x, int y, ItemColor color) const;

  Match3Logic& _level;
  SeededRand& _random;
  std::vector<SpawnPoint> _spawnPoints;          // in the level's order
  std::vector<std::uint16_t> _updateIndexOrder;  // those that serve; shuffled further in every step
  std::vector<DropSpawnRequest> _itemRequestQueue;
  int _colorsAdded = 0;  // in the end cascade
};

}  // namespace ravelo
