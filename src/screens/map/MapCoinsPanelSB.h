#pragma once

#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

// Top right on the map: the player's coins, and the way to more of them.
class MapCoinsPanelSB : public UIContainerSB {
 public:
  static MapCoinsPanelSB& getInstance() { return instanceOf<MapCoinsPanelSB>(); }
  MapCoinsPanelSB();

 private:
  void initialize() override;
};

}  // namespace ravelo
