#pragma once

#include <functional>
#include <utility>

#include "account/lives/Lives.h"
#include "engine/locale/Locale.h"
#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

// Does the player really want to give the level up?
class MenuQuitLevelSB : public UIContainerSB {
 public:
  explicit MenuQuitLevelSB(std::function<void()> quit)
      : UIContainerSB("dialog_quit_level", MODAL), _quit(std::move(quit)) {}

 private:
  void initialize() override {
    if (Lives::instance().isUnlimited())
      setText("txt_description", Locale::T("QUIT_LEVEL_DESCRIPTION_UNLIM"));
    onClick("btn_play", &MenuQuitLevelSB::hide);
    onClick("btn_quit", &MenuQuitLevelSB::quit);
    for (const auto* key : {"btn_play", "btn_quit"})
      animationButton(*getDialogElement(key));
  }
  void quit() {
    hide();
    _quit();
  }

  const std::function<void()> _quit;
};

}  // namespace ravelo
