#pragma once

#include <vector>

#include "match3/board/CellSet.h"
#include "match3/random/SeededRand.h"
#include "match3/turn/GameCommunicator.h"

namespace ravelo {

class CellModel;
class Match3Logic;

// One hidden rabbit or box of fire-flies.
struct MemoryObject {
  ObjectType blockerType = ObjectType::NONE;
  FieldCoord topLeft, bottomRight;       // both belong to it
  std::vector<FieldCoord> healthAreas;   // cells still covered
  BlockerModel* blockerModel = nullptr;  // once it lies on the board
  bool naked = false;                    // a part of it shows

  bool covers(FieldCoord coord) const;
  bool overlaps(const MemoryObject& other) const;
  void hit(FieldCoord coord);
  std::size_t getHealth() const { return healthAreas.size(); }
};

// Knows what lies under the ice: places it at the start, uncovers it cell by cell, and reveals whatever is
// free.
class RabbitMemory final : public GameListener {
 public:
  explicit RabbitMemory(Match3Logic& level);

  void deploy();  // once the board is filled

  int getTotalNumRabbits() const { return static_cast<int>(_rabbits.size()); }
  int numRevealedRabbits() const;
  // The last ice over a rabbit or a box looks different.
  bool hasRabbitAtCoord(FieldCoord coord) const { return getRabbitFromCoord(coord) != nullptr; }
  bool hasFireFlyAtCoord(FieldCoord coord) const;
  const MemoryObject* getRabbitFromCoord(FieldCoord coord) const;
  bool hasBrickToBreak(const CellModel& cell) const;  // ice that has not been cleared yet

  void onBlockerRemoved(BlockerModel& blocker, ActionStep& step) override;

 private:
  std::vector<MemoryObject> choose(ObjectType rootType, int wanted, const std::vector<MemoryObject>& avoid);
  void uncover(FieldCoord coord, ActionStep& step);

  Match3Logic& _level;
  SeededRand _random;  // from the level's seed, and for the hidden objects alone
  std::vector<MemoryObject> _rabbits, _boxes;
  CellSet _bricks;
};

}  // namespace ravelo
