#pragma once

#include <utility>

#include "screens/start_end/LevelDialogSB.h"

namespace ravelo {

// A level was lost: what was missing, and what may help next time.
class MenuLoseGameSB : public LevelDialogSB {
 public:
  MenuLoseGameSB(int level, const LevelDialogs::Ways& ways, StartBoosterPanel::Checked boosters)
      : LevelDialogSB("dialog_level_fail", level, ways, std::move(boosters)) {}
  void onBack() override { leave(_ways.toMapAfterLoss); }

 private:
  void initialize() override;
};

}  // namespace ravelo
