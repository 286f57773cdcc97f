#pragma once

#include "ui/layout/SBButton.h"
#include "ui/layout/UISpriteSB.h"

namespace ravelo {

// Silence or sound. It stands on every page of the tutorial, which covers the settings.
class BtnMusicSB : public UISpriteSB {
 public:
  BtnMusicSB();

 private:
  void toggle();
  void showSound();

  SBButton _button;
};

}  // namespace ravelo
