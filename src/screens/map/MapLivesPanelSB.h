#pragma once

#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

// Top left on the map: the player's lives with the time to the next one, the wheel of fortune with the
// time to the next free turn, and a limited offer while it runs.
class MapLivesPanelSB : public UIContainerSB {
 public:
  static MapLivesPanelSB& getInstance() { return instanceOf<MapLivesPanelSB>(); }
  MapLivesPanelSB();

 private:
  void initialize() override;
  void showDeal();
};

}  // namespace ravelo
