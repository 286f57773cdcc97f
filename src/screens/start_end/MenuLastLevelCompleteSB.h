#pragma once

#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

// No further level can be played yet. Until then there is the game's community.
class MenuLastLevelCompleteSB : public UIContainerSB {
 public:
  MenuLastLevelCompleteSB() : UIContainerSB("dialog_last_level") {}

 private:
  void initialize() override;
  void openCommunity();
};

}  // namespace ravelo
