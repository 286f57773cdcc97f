#pragma once

#include <string_view>

#include "board/view/GameViewConfig.h"
#include "ui/dialogs/UIContainerData.h"

namespace ravelo {

// What a level asks of the screen round it, besides what its views need.
class LevelScreen : public GameScreenHooks {
 public:
  // The dialogs that follow a level. The server has heard how it went, and `end` tells its number, stars and
  // score.
  virtual void showLevelWon(const UIContainerData& end) = 0;
  virtual void showLevelLost(const UIContainerData& end) = 0;
  // Nothing is lost yet. The player buys moves (BubbleMain::resumeLostGame) or gives up
  // (EndGameManager::showLoseDialog).
  virtual void showOutOfMoves() = 0;

  // The player has none of a booster.
  virtual void showBoosterShop(std::string_view /*code*/) {}
  // The board waits for a move, after so many. For those who teach.
  virtual void showFieldHint(int /*moves*/) {}
};

}  // namespace ravelo
