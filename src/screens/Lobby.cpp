#include "screens/Lobby.h"

#include <string>

#include "base/EventDispatcher.h"
#include "engine/core/Framework.h"
#include "engine/core/GameFacade.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/events/GameState.h"
#include "engine/events/NextFrameEvent.h"
#include "engine/level/Userlevels.h"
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
#include "screens/game/AnimationsPrimaryStarling.h"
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
  auto packs = ResourcesConfig::packMainIngame;
  packs.insert(packs.end(), ResourcesConfig::packUIAssets.begin(), ResourcesConfig::packUIAssets.end());
  AssetsPacksManager::loadPacks(packs, true);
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
  AnimationsPrimaryStarling::getInstance().show();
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
  const int level = Framework::user().Level();
  const auto info = Userlevels::getLevelInfo(level);
  if (!info) return Message::showError("There is no level " + std::to_string(level));
  Framework::stage().removeEventListener(NodeEvent::TOUCH, listener(&Lobby::onPress));
  MobilePreloader::removePreloader();
  Framework::user().setLastLevel(level);
  game().show();
  game().startGame(*info, alive([this] {
    game().hide();
    displayLobby();
  }));
}

}  // namespace ravelo
