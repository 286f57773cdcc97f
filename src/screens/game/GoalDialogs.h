#pragma once

#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

// A few words over the board. They go by themselves, or at the first touch. The callback of the data comes
// when they are gone.
class GoalDialog : public UIContainerSB {
 public:
  void show(bool fromPopupManager = false) override;
  void hide(bool fromPopupManager = false) override;
  void onCloseClicked() { hide(); }

 protected:
  GoalDialog(Key key, std::string_view className, std::string_view document)
      : UIContainerSB(key, className, document, MODAL) {}

  void addEventListeners() override;
  void removeEventListeners() override;
  bool isShowAnimation() const override { return true; }
  void describe(std::string_view tokenBeginning);  // by the type of the level
  void setTexture(std::string_view element, std::string_view texture);

 private:
  void onTouch(const Event& event);
  bool _isOpen = false;
};

// What the level asks for, at its beginning.
class MenuLevelInfoSB : public GoalDialog {
 public:
  static MenuLevelInfoSB& getInstance() { return instanceOf<MenuLevelInfoSB>(); }
  explicit MenuLevelInfoSB(Key key);

 protected:
  void initialize() override;
  void onHideCompleted() override;  // the music begins
};

// The goal is reached, and what is left on the board will now play by itself.
class MenuInfoWonSB : public GoalDialog {
 public:
  static MenuInfoWonSB& getInstance() { return instanceOf<MenuInfoWonSB>(); }
  explicit MenuInfoWonSB(Key key) : GoalDialog(key, "MenuInfoWonSB", "dialog_info_won_h") {}

 protected:
  void initialize() override;
};

}  // namespace ravelo
