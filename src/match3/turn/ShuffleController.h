#pragma once

namespace ravelo {

class Match3Logic;
class SeededRand;

// Shuffles the plain drops of the window until the player has a move again.
class ShuffleController {
 public:
  ShuffleController(Match3Logic& level, SeededRand& random) : _level(level), _random(random) {}

  // Ends the game when no arrangement with a move is found.
  void run();

 private:
  static constexpr int MAX_ATTEMPTS = 51;      // without a standing match
  static constexpr int MAX_DISCARDED = 10000;  // with one: these do not count as attempts

  Match3Logic& _level;
  SeededRand& _random;
};

}  // namespace ravelo
