#pragma once

#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

// A frame of lights round the board while a dialog of the level is open, in place of the boosters beside it.
// It goes with the last of them.
class TabletOverSB : public UIContainerSB {
 public:
  static TabletOverSB& getInstance() { return instanceOf<TabletOverSB>(); }
  TabletOverSB();

  // Each dialog does the one when it opens and the other when it closes.
  void light();
  void dim();

 private:
  void initialize() override;

  int _showCounter = 0;
};

}  // namespace ravelo
