#pragma once

namespace ravelo {

// The layers of the scene, the lowest first. What stands on them is sorted by layer plus index.
enum class SceneLayer : int {
  UNDERLAYING = 0,
  BACKGROUND = 1000,
  BACKGROUND_OVER = 2000,
  PRIMARY = 3000,       // the map and the game, with their panels
  PRIMARY_OVER = 4000,  // what belongs to a running level
  POPUPS = 5000,
  POPUPS_OVER = 6000,
  OVERALL = 7000,  // messages, and the sign that the game is busy
};

}  // namespace ravelo
