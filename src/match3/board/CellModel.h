#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "match3/board/Direction.h"
#include "match3/board/FieldCoord.h"
#include "match3/objects/BaseModel.h"

namespace ravelo {

struct Portal;
class SpawnPoint;
class CellModel;

// The cells from which drops come into a cell, in the order in which the rules try them. One that leads
// there on two ways stands in it twice, and that counts when one is drawn.
class FeederList {
 public:
  void clear() { _count = 0; }
  void add(CellModel* cell) { _cells[_count++] = cell; }
  std::size_t size() const { return _count; }
  CellModel* operator[](std::size_t i) const { return _cells[i]; }
  CellModel* const* begin() const { return _cells.data(); }
  CellModel* const* end() const { return _cells.data() + _count; }

 private:
  std::array<CellModel*, 7> _cells{};
  std::uint8_t _count = 0;
};

// The neighbours as a falling drop sees them: IN_FRONT is where it falls to (through a pipe where one leads
// on), north is ahead, west is the drop's left.
enum class Neighbor : std::uint8_t {
  BEHIND,
  IN_FRONT,
  LEFT,
  RIGHT,
  NORTH_WEST,
  NORTH_EAST,
  SOUTH_WEST,
  SOUTH_EAST
};

// One position of the board with what lies on it: at most one drop, and blockers over and under it.
//
// Everybody reads cells; only FieldModel changes them, since it keeps sets of cells that have to agree.
class CellModel {
 public:
  int x = 0, y = 0;
  int index = 0;  // in row order; the cell's place in a CellSet

  // What lies here.
  ItemModel* item = nullptr;
  std::vector<BlockerModel*> blockers;  // the topmost first

  bool closed = false;    // no part of the board
  bool flooded = false;   // under mist, where drops fall the other way
  bool inMove = false;    // got or lost something in the running step: nothing enters or leaves it
  bool blocked = false;   // the top blocker fills the cell
  bool antimove = false;  // the top blocker holds the drop in its place

  // Drop and blockers as one stack, the topmost first.
  int stackSize() const { return static_cast<int>(blockers.size()) + (item ? 1 : 0); }
  BaseModel* stackAt(int place) const {
    if (!item || place < _overItem) return blockers[static_cast<std::size_t>(place)];
    return place == _overItem ? static_cast<BaseModel*>(item) : blockers[static_cast<std::size_t>(place) - 1];
  }
  BaseModel* getOnTop() const { return stackSize() ? stackAt(0) : nullptr; }
  BlockerModel* getBlockerOnTop() const { return blockers.empty() ? nullptr : blockers.front(); }
  BlockerModel* getBlockerByType(ObjectType type) const;
  BlockerModel* getBlockerByRootType(ObjectType rootType) const;
  bool isItemOnTop() const { return item && _overItem == 0; }

  // What may happen here.
  bool isEmpty() const { return !item && !blocked; }
  bool hasIdleItem() const { return item && !item->inMove; }
  bool isEnabledForMoveFrom() const { return hasIdleItem() && !inMove && !antimove && !blocked; }
  bool isEnabledForTransform() const { return isEnabledForMoveFrom() && item->type == ObjectType::DEFAULT; }
  bool isEnabledForSpawn() const;  // an active spawn point can put a drop here now
  bool spawn() const;              // an active spawn point stands here
  bool portalIn() const;           // drops leave through a pipe

  // Gravity, as FieldModel::connectCells and the mist leave it.
  Direction direction = Direction::DOWN;
  Direction initialDirection = Direction::DOWN;
  CellModel* neighbor(Neighbor which) const { return _neighbors[static_cast<std::size_t>(which)]; }
  CellModel* getTileInFront() const { return neighbor(Neighbor::IN_FRONT); }
  CellModel* getTileBehind() const { return neighbor(Neighbor::BEHIND); }
  const FeederList& getTilesLeadingToSelfByFall() const { return _fallFeeders; }
  const FeederList& getTilesLeadingToSelfBySlide() const { return _slideFeeders; }
  const std::vector<const Portal*>& portals() const { return _portals; }

  FieldCoord getCoordinate() const { return {x, y}; }

 private:
  friend class FieldModel;

  std::uint8_t _overItem = 0;               // blockers that lie over a drop
  ItemColor _matchColor = ItemColor::NONE;  // the colour in whose set this cell stands
  std::array<CellModel*, 8> _neighbors{};   // none off the board
  FeederList _fallFeeders, _slideFeeders;
  std::vector<const Portal*> _portals;
  std::vector<SpawnPoint*> _spawnPoints;
};

}  // namespace ravelo
