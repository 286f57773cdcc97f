#include "screens/Lobby.h"

#include <string>

#include "base/EventDispatcher.h"
#include "engine/core/Framework.h"
#include "engine/core/GameFacade.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/events/GameState.h"
#include "engine/events/NextFrameEvent.h"
#include "engine/locale/Locale.h"
#include "engine/log/Debug.h"
#include "engine/player/FwUser.h"
#include "engine/player/UserBoosters.h"
#include "engine/player/products/DepositsList.h"
#include "engine/start/LoadingProgress.h"
#include "engine/start/Message.h"
#include "engine/start/MobilePreloader.h"
#include "platform/display/Stage.h"
#include "platform/display/Touch.h"
#include "ui/assets/AssetsPacksManager.h"
#include "ui/sound/SoundManager.h"

namespace ravelo {

Lobby& Lobby::getInstance() {
  return Run::get<Lobby>();
}

void Lobby::preloadAssets() {
  Framework::addEventListener(FwEventType::ASSETS_PACKS_LOADING_PROGRESS, listener(&Lobby::onPacksProgress));
  Framework::addEventListener(FwEventType::ASSETS_PACKS_LOADING_COMPLETE, listener(&Lobby::onPacksLoaded));
  Framework::addEventListener(FwEventType::ASSETS_PACK_LOADING_ERROR, listener(&Lobby::onPackFailed));
  AssetsPacksManager::loadPacks(ResourcesConfig::packMainIngame, true);
}

void Lobby::onPacksProgress(const Event& event) {
  constexpr int SPAN = LoadingProgress::END_PRELOAD_ASSETS - LoadingProgress::BEGIN_PRELOAD_ASSETS;
  Framework::setLoadingProgress(LoadingProgress::BEGIN_PRELOAD_ASSETS +
                                static_cast<int>(SPAN * event.data["progress"].toNumber()));
}

void Lobby::onPackFailed() {
  Message::showError("Resource pack loading error");
}

void Lobby::onPacksLoaded() {
  Framework::removeEventListener(FwEventType::ASSETS_PACKS_LOADING_PROGRESS,
                                 listener(&Lobby::onPacksProgress));
  Framework::removeEventListener(FwEventType::ASSETS_PACKS_LOADING_COMPLETE, listener(&Lobby::onPacksLoaded));
  Framework::setLoadingProgress(LoadingProgress::END_PRELOAD_ASSETS);
  UserBoosters::init();
  GameFacade::model()->setState(GameState::LOBBY);
  Framework::setLoadingProgress(LoadingProgress::DIALOG_INITIALIZED);
  DepositsList::init();
  NextFrameEvent([] { Framework::dispatchEventWith(FwEventType::DIALOGS_INITIALIZED); });
}

void Lobby::displayLobby() {
  const auto& user = Framework::user();
  SoundManager::changeCollectionVolumeLevel(SoundManager::COLLECTION_MUSIC, user.musicLevel() / 100);
  SoundManager::changeCollectionVolumeLevel(SoundManager::COLLECTION_SOUNDS, user.soundLevel() / 100);
  SoundManager::changeCollectionVolumeLevel(SoundManager::COLLECTION_VOICE, user.voiceLevel() / 100);

  MobilePreloader::show();
  MobilePreloader::setProgress(100);
  MobilePreloader::setText(Locale::TEx("LEVEL_TITLE", user.Level()));
  Debug::log("Level " + std::to_string(user.Level()) + " waits");
  Framework::stage().addEventListener(NodeEvent::TOUCH, listener(&Lobby::onPress));
}

// The loading screen waits with the level's name. A press on it begins the level.
void Lobby::onPress(const Event& event) {
  const auto preloader = Framework::stage().childNamed("preloader");
  if (!preloader || !TouchEvent::of(event).touchOn(*preloader, TouchPhase::ENDED)) return;
  if (Framework::user().Life() <= 0) return Message::showMessage("SHOP_LIVES_TITLE_2");
  Framework::stage().removeEventListener(NodeEvent::TOUCH, listener(&Lobby::onPress));
  MobilePreloader::removePreloader();
  _level = std::make_unique<LevelScreen>(Framework::user().Level(), alive([this] {
                                           displayLobby();
                                           NextFrameEvent(alive([this] { _level.reset(); }));
                                         }));
}

}  // namespace ravelo
