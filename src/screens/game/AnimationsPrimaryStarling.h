#pragma once

#include "ui/dialogs/UIContainer.h"
#include "ui/scene/SceneElementStarling.h"

namespace ravelo {

// Lies over the game screen. What is collected on the board flies across it to the goal.
class AnimationsPrimaryStarling : public UIContainer {
 public:
  static AnimationsPrimaryStarling& getInstance() { return instanceOf<AnimationsPrimaryStarling>(); }
  static Container& container() { return *getInstance().dialog(); }

  AnimationsPrimaryStarling() : UIContainer({.scene = SceneLayer::PRIMARY_OVER, .index = 1}) {
    soundShow = soundHide = {};
    dialog()->setTouchable(false);
  }
};

}  // namespace ravelo
