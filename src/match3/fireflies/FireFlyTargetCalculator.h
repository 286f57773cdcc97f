#pragma once

#include <vector>

#include "match3/board/FieldCoord.h"

namespace ravelo {

class CellModel;
class CellSet;
class Match3Logic;
class SeededRand;

// Chooses the cell that a fire-fly flies to: the one that helps the level's goal most (see
// GameModeBase::weighFireFlyTarget), a drawn one among equals.
class FireFlyTargetCalculator {
 public:
  FireFlyTargetCalculator(Match3Logic& level, SeededRand& random) : _level(level), _random(random) {}

  // None when every cell of the window is excluded, closed or holds a free bubble.
  const CellModel* calculateTargetForFireFly(FieldCoord from, const CellSet& exclude);

 private:
  Match3Logic& _level;
  SeededRand& _random;
  std::vector<const CellModel*> _candidates;
};

}  // namespace ravelo
