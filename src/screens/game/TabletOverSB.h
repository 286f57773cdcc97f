#pragma once

#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

// A frame of lights round the board while a dialog of the level is open, in place of the boosters beside it.
// Each of them holds it.
class TabletOverSB : public UIContainerSB {
 public:
  static TabletOverSB& getInstance() { return instanceOf<TabletOverSB>(); }
  TabletOverSB();

 private:
  void initialize() override;
  void onHide() override;
};

}  // namespace ravelo
