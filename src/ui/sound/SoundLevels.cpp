#include "ui/sound/SoundLevels.h"

#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "base/Json.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "ui/sound/SoundManager.h"

namespace ravelo {

void SoundLevels::follow() {
  auto& self = Run::get<SoundLevels>();
  auto& user = Framework::user();
  for (auto* level : {&user.soundLevel, &user.musicLevel, &user.voiceLevel})
    level->changed.addListener(self, &SoundLevels::apply);
  self.apply();
}

void SoundLevels::apply() {
  const auto& user = Framework::user();
  SoundManager::changeCollectionVolumeLevel(SoundManager::COLLECTION_SOUNDS, user.soundLevel() / 100);
  SoundManager::changeCollectionVolumeLevel(SoundManager::COLLECTION_MUSIC, user.musicLevel() / 100);
  SoundManager::changeCollectionVolumeLevel(SoundManager::COLLECTION_VOICE, user.voiceLevel() / 100);
}

void SoundLevels::change(double sounds, double music) {
  auto& user = Framework::user();
  user.soundLevel = sounds;
  user.musicLevel = music;
  user.useLocalSoundLevels = true;
  const auto text = [](double level) { return Value(level).toText(); };
  CommonVariables::MainApp().saveSoundLevel(Json::write(
      Value::map({{"sounds", text(sounds)}, {"music", text(music)}, {"voice", text(user.voiceLevel())}})));
}

}  // namespace ravelo
