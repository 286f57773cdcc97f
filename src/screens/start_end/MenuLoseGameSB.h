#pragma once

#include "screens/start_end/LevelDialogSB.h"

namespace ravelo {

// A level was lost: what was missing, and what may help next time.
class MenuLoseGameSB : public LevelDialogSB {
 public:
  MenuLoseGameSB(int level, const LevelDialogs::Ways& ways)
      : LevelDialogSB("dialog_level_fail", level, ways) {}
  void onBack() override { leave(_ways.toMapAfterLoss); }

 private:
  void initialize() override;
};

}  // namespace ravelo
