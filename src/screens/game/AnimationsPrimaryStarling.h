#pragma once

#include "ui/dialogs/EmptyUIContainerStarling.h"
#include "ui/scene/SceneElementStarling.h"

namespace ravelo {

// Lies over the game screen. What is collected on the board flies across it to the goal.
class AnimationsPrimaryStarling : public EmptyUIContainerStarling {
 public:
  static AnimationsPrimaryStarling& getInstance() { return instanceOf<AnimationsPrimaryStarling>(); }
  static Container& container() { return *getInstance().dialog(); }

  explicit AnimationsPrimaryStarling(Key key)
      : EmptyUIContainerStarling(key, "AnimationsPrimaryStarling", Backdrop::NONE) {
    soundShow = soundHide = {};
    dialog()->setTouchable(false);
  }
};

}  // namespace ravelo
