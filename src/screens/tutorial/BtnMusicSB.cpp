#include "screens/tutorial/BtnMusicSB.h"

#include "account/player/FwUser.h"
#include "engine/core/Framework.h"
#include "ui/sound/SoundLevels.h"

namespace ravelo {

BtnMusicSB::BtnMusicSB() : UISpriteSB("btn_music"), _button(getDialogElement<Container>("BTN_MUSIC")) {
  _button.addEventListener(SBButton::CLICK, listener(&BtnMusicSB::toggle));
  showSound();
  Framework::user().musicLevel.changed.addListener(*this, &BtnMusicSB::showSound);
}

void BtnMusicSB::toggle() {
  const FwUser& user = Framework::user();
  const double level = user.soundLevel() > 0 || user.musicLevel() > 0 ? 0 : 100;
  SoundLevels::change(level, level);
}

void BtnMusicSB::showSound() {
  const bool isOn = Framework::user().musicLevel() > 0;
  getDialogElement("BTN_MUSIC|ICON|on")->setVisible(isOn);
  getDialogElement("BTN_MUSIC|ICON|off")->setVisible(!isOn);
}

}  // namespace ravelo
