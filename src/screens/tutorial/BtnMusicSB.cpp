#include "screens/tutorial/BtnMusicSB.h"

#include <string>

#include "account/player/FwUser.h"
#include "base/Json.h"
#include "engine/core/Framework.h"
#include "ui/sound/SoundManager.h"

namespace ravelo {

BtnMusicSB::BtnMusicSB() : UISpriteSB("btn_music"), _button(getDialogElement<Container>("BTN_MUSIC")) {
  _button.addEventListener(SBButton::CLICK, listener(&BtnMusicSB::toggle));
  showSound(Framework::user().musicLevel() > 0);
}

void BtnMusicSB::toggle() {
  FwUser& user = Framework::user();
  const int level = user.soundLevel() > 0 || user.musicLevel() > 0 ? 0 : 100;
  user.soundLevel = level;
  user.musicLevel = level;
  SoundManager::changeCollectionVolumeLevel(SoundManager::COLLECTION_SOUNDS, level / 100.0);
  SoundManager::changeCollectionVolumeLevel(SoundManager::COLLECTION_MUSIC, level / 100.0);
  const auto text = [](double volume) { return std::to_string(static_cast<int>(volume)); };
  user.saveSoundLevel(Json::write(Value::map({{"sounds", text(user.soundLevel())},
                                              {"music", text(user.musicLevel())},
                                              {"voice", text(user.voiceLevel())}})));
  showSound(level > 0);
}

void BtnMusicSB::showSound(bool isOn) {
  getDialogElement("BTN_MUSIC|ICON|on")->setVisible(isOn);
  getDialogElement("BTN_MUSIC|ICON|off")->setVisible(!isOn);
}

}  // namespace ravelo
