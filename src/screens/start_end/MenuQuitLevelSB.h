#pragma once

#include <functional>
#include <utility>

#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

// Does the player really want to give the level up?
class MenuQuitLevelSB : public UIContainerSB {
 public:
  explicit MenuQuitLevelSB(std::function<void()> quit)
      : UIContainerSB("dialog_quit_level", MODAL), _quit(std::move(quit)) {}

 private:
  void initialize() override {
    onClick("btn_play", &MenuQuitLevelSB::hide);
    onClick("btn_quit", &MenuQuitLevelSB::quit);
    animationButton(*getDialogElement("btn_play"));
  }
  void quit() {
    hide();
    _quit();
  }

  const std::function<void()> _quit;
};

}  // namespace ravelo
