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
  MemoryObject(ObjectType type, FieldCoord topLeft);

  ObjectType blockerType;
  FieldCoord topLeft, bottomRight;       // both belong to it
  std::vector<FieldCoord> healthAreas;   // cells still covered
  BlockerModel* blockerModel = nullptr;  // once it lies on the board
  bool naked = false;                    // a part of it shows

  std::vector<FieldCoord> cells() const;  // row by row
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
  // Those that have been revealed count too.
  bool hasRabbitAtCoord(FieldCoord coord) const { return getRabbitFromCoord(coord) != nullptr; }
  bool hasFireFlyAtCoord(FieldCoord coord) const;
  const MemoryObject* getRabbitFromCoord(FieldCoord coord) const;
  bool hasBrickToBreak(const CellModel& cell) const;  // ice that has not been cleared yet

  void onBlockerRemoved(BlockerModel& blocker, ActionStep& step) override;

 private:
  using Objects = std::vector<MemoryObject>;

  Objects findCandidates(ObjectType rootType) const;
  Objects choose(ObjectType rootType, int wanted, const Objects& avoid);
  void placeUnderIce(Objects& objects);
  // Calls with each object that has lost its last cover, before the next one is hit.
  template <class Function>
  void uncover(Objects& objects, FieldCoord coord, Function reveal);

  Match3Logic& _level;
  SeededRand _random;  // from the level's seed, and for the hidden objects alone
  Objects _rabbits, _boxes;
  CellSet _bricks;  // cells with ice, whatever its stage
};

}  // namespace ravelo
