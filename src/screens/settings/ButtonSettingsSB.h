#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

class DelayedCall;

// The key in the lower left corner of the map and of a level, and the menu that it pulls out: sound, music,
// support, on the web the full screen, and in a level the way out.
class ButtonSettingsSB : public UIContainerSB {
 public:
  static ButtonSettingsSB& getInstance() { return instanceOf<ButtonSettingsSB>(); }
  ButtonSettingsSB();

  void closeMenu() { openMenu(false); }
  // A disabled key is pale and does nothing.
  void setDisable(bool disable);

  // What the level on the screen does when its player wants to leave.
  std::function<void()> quitLevel = [] {};
  // A booster in the player's hand would follow him into the menu.
  std::function<void()> putBoosterAway = [] {};

 private:
  void initialize() override;
  void onResize() override;
  void stretch();
  void openMenu(bool open);
  void onSlid();
  void changeFullScreen();
  void onLetGo(const Event& event);
  void toggleSound();
  void toggleMusic();
  void showLevels();
  void showFullScreen();
  void showSwitch(const std::string& path, bool isOn);
  void onBoardLocked(const Event& event);

  std::vector<std::shared_ptr<Node>> _buttons;  // of the menu
  bool _isOpened = false;
  bool _isDisabled = false;
  std::shared_ptr<DelayedCall> _unlock;  // while it is disabled
};

}  // namespace ravelo
