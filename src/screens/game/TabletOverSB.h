#pragma once

#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

// A frame of lights round the board while a dialog of the level is open. Each dialog shows it once and hides
// it once; it goes with the last of them.
class TabletOverSB : public UIContainerSB {
 public:
  static TabletOverSB& getInstance() { return instanceOf<TabletOverSB>(); }
  explicit TabletOverSB(Key key) : UIContainerSB(key, "TabletOverSB", "tablet_over") {}

  void show(bool fromPopupManager = true) override;
  void hide(bool fromPopupManager = true) override;
  int showCounter() const { return _showCounter; }

 protected:
  void initialize() override;

 private:
  int _showCounter = 0;
};

}  // namespace ravelo
