#pragma once

#include <optional>
#include <span>
#include <vector>

#include "match3/board/FieldCoord.h"

namespace ravelo {

class Match3Logic;
class SeededRand;

// Chooses the cell that a fire-fly flies to: the one that helps the level's goal most (see
// GameModeBase::weighFireFlyTarget), a drawn one among equals.
class FireFlyTargetCalculator {
 public:
  FireFlyTargetCalculator(Match3Logic& level, SeededRand& random) : _level(level), _random(random) {}

  // Nothing when every cell is excluded, closed or holds a free bubble.
  std::optional<FieldCoord> calculateTargetForFireFly(FieldCoord from, std::span<const FieldCoord> exclude);

 private:
  Match3Logic& _level;
  SeededRand& _random;
  std::vector<FieldCoord> _candidates;
};

}  // namespace ravelo
