#pragma once

#include <utility>

#include "screens/start_end/LevelDialogSB.h"

namespace ravelo {

// Between the map and a level: its goal, the stars earned so far, the best scores, and what to take along.
class MenuLevelStartSB : public LevelDialogSB {
 public:
  MenuLevelStartSB(int level, const LevelDialogs::Ways& ways, StartBoosterPanel::Checked boosters)
      : LevelDialogSB("dialog_start_level", level, ways, std::move(boosters)) {}

 private:
  void initialize() override;
};

}  // namespace ravelo
