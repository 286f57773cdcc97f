#pragma once

#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

// A few words over the board. They go by themselves, or at the first touch.
class GoalDialog : public UIContainerSB {
 protected:
  explicit GoalDialog(std::string_view document) : UIContainerSB(document, MODAL) {}

  void initialize() override;
  void describe(std::string_view tokenBeginning);  // by the type of the level

 private:
  void onTouch(const Event& event);
};

// What the level asks for, at its beginning.
class MenuLevelInfoSB : public GoalDialog {
 public:
  MenuLevelInfoSB();

 private:
  void initialize() override;
  void onHideCompleted() override;  // the music begins
};

// The goal is reached, and what is left on the board will now play by itself.
class MenuInfoWonSB : public GoalDialog {
 public:
  MenuInfoWonSB() : GoalDialog("dialog_info_won_h") {}

 private:
  void initialize() override;
};

}  // namespace ravelo
