#pragma once

#include <optional>
#include <vector>

#include "match3/matching/DropsComboData.h"

namespace ravelo {

class Match3Logic;

// Knows whether the player can still move, and which move is worth a hint.
class DropsMoveHelper {
 public:
  explicit DropsMoveHelper(Match3Logic& level) : _level(level) {}

  // Remembers its answer for as long as the window's drops, blocks and locks stay the same.
  bool hasPossibleComboOrMix();
  void reset() { _answer.reset(); }

  // Mixes first, then matches.
  std::vector<DropsBaseData> getAllPossibleMove() const;
  // The one with the highest weight: its shape or mix, the specials that it uses, and what it does for the
  // goal of the level (GameModeBase::weighMove). Nothing when there is no move.
  std::optional<DropsBaseData> getBestPossibleMove() const;
  // Every swap that would be accepted, each once, by its first cell in row order. For bots.
  void getLegalSwaps(std::vector<DropsBaseData>& swaps) const;

 private:
  std::vector<std::uint32_t> windowKey() const;

  Match3Logic& _level;
  std::optional<bool> _answer;
  std::vector<std::uint32_t> _key;
};

}  // namespace ravelo
