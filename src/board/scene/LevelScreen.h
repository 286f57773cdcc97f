#pragma once

#include <string_view>

#include "board/view/GameViewConfig.h"

namespace ravelo {

// How a level has ended. The server has heard it.
struct LevelEnd {
  int level = 0, stars = 0, score = 0;
};

// What a level asks of the screen round it, besides what its views need.
class LevelScreen : public GameScreenHooks {
 public:
  // The dialogs that follow a level.
  virtual void showLevelWon(const LevelEnd& end) = 0;
  virtual void showLevelLost(const LevelEnd& end) = 0;
  // Nothing is lost yet. The player buys moves (BubbleMain::resumeLostGame) or gives up
  // (EndGameManager::showLoseDialog).
  virtual void showOutOfMoves() = 0;

  // The player has none of a booster.
  virtual void showBoosterShop(std::string_view /*code*/) {}
  // The board waits for a move, after so many. For those who teach.
  virtual void showFieldHint(int /*moves*/) {}
};

}  // namespace ravelo
