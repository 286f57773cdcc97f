#pragma once

#include <vector>

namespace ravelo {

class CellModel;
class Match3Logic;
class SeededRand;
struct ItemModel;

// Shuffles the plain drops of the window until the player has a move again.
class ShuffleController {
 public:
  ShuffleController(Match3Logic& level, SeededRand& random) : _level(level), _random(random) {}

  // Ends the game when no arrangement with a move is found.
  void run();

 private:
  static constexpr int MAX_ATTEMPTS = 51;      // without a standing match
  static constexpr int MAX_DISCARDED = 10000;  // with one: these do not count as attempts

  // Puts the drops into the cells anew until there is a move, but no match.
  bool findArrangement(const std::vector<CellModel*>& cells, std::vector<ItemModel*> drops);

  Match3Logic& _level;
  SeededRand& _random;
};

}  // namespace ravelo
