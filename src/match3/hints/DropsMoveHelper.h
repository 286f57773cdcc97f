#pragma once

#include <optional>
#include <vector>

#include "match3/matching/DropsComboData.h"

namespace ravelo {

class Match3Logic;

// Knows whether the player can still move, and which move is worth a hint.
class DropsMoveHelper {
 public:
  explicit DropsMoveHelper(const Match3Logic& level) : _level(level) {}

  bool hasPossibleComboOrMix() const;

  // Mixes first, then matches.
  std::vector<DropsBaseData> getAllPossibleMove() const;
  // The one with the highest weight: its shape or mix, the specials that it uses, and what it does for the
  // goal of the level (GameModeBase::weighMove). Nothing when there is no move.
  std::optional<DropsBaseData> getBestPossibleMove() const;
  // Every swap that a board at rest would accept, each once, by its first cell in row order. For bots: only
  // the two cells and the mix are told.
  void getLegalSwaps(std::vector<DropsBaseData>& swaps) const;

 private:
  const Match3Logic& _level;
};

}  // namespace ravelo
