#pragma once

#include <functional>

#include "board/scene/LevelScreen.h"

namespace ravelo {

// The dialogs round a level, which lead where the hub says, and the one at the end of the road.
namespace LevelDialogs {

// Where the player can go from here. Each is called once its dialog has closed.
struct Ways {
  std::function<void()> play = {};   // the level that was made ready, with its boosters
  std::function<void()> toMap = {};  // and stay there
  std::function<void()> toMapAfterLoss = {};
  std::function<void()> toNextLevel = {};  // to the map, which offers the next one
};

void offerLevel(int level, const Ways& ways);
void showWon(const LevelEnd& end, const Ways& ways);
void showLost(int level, const Ways& ways);

void askToQuit(std::function<void()> quit);
void showEndOfRoad();  // further levels are still to come

}  // namespace LevelDialogs

}  // namespace ravelo
