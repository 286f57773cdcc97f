#include "screens/Lobby.h"

#include <algorithm>
#include <utility>

#include "account/levels/Userlevels.h"
#include "account/lives/Lives.h"
#include "account/player/FwUser.h"
#include "account/player/UserBoosters.h"
#include "account/server/Application.h"
#include "account/shop/DepositsList.h"
#include "base/EventDispatcher.h"
#include "base/StringUtils.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/GameFacade.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/events/GameState.h"
#include "engine/events/NextFrameEvent.h"
#include "engine/locale/Locale.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/start/LoadingProgress.h"
#include "engine/start/Message.h"
#include "engine/start/MobilePreloader.h"
#include "screens/admin/CheatPanel.h"
#include "screens/game/AnimationsPrimaryStarling.h"
#include "screens/shop/Shops.h"
#include "ui/assets/AssetsPacksManager.h"
#include "ui/dialogs/PopupManager.h"
#include "ui/dialogs/ScreenLoader.h"
#include "ui/sound/SoundManager.h"

namespace ravelo {

namespace {

std::string timeToNextLife() {
  return Locale::T("SHOP_LIVES_TIMER") + " " + StringUtils::getTextTime(Lives::instance().timeLeft());
}

}  // namespace

Lobby& Lobby::getInstance() {
  return Run::get<Lobby>();
}

void Lobby::preloadAssets() {
  Framework::addEventListener(FwEventType::ASSETS_PACKS_LOADING_PROGRESS, listener(&Lobby::onPacksProgress));
  Framework::addEventListener(FwEventType::ASSETS_PACKS_LOADING_COMPLETE, listener(&Lobby::onPacksLoaded));
  Framework::addEventListener(FwEventType::ASSETS_PACK_LOADING_ERROR, listener(&Lobby::onPackFailed));
  loadPacks();
}

void Lobby::loadPacks() {
  auto packs = ResourcesConfig::packMainIngame;
  packs.insert(packs.end(), ResourcesConfig::packUIAssets.begin(), ResourcesConfig::packUIAssets.end());
  AssetsPacksManager::loadPacks(packs, true);
}

void Lobby::onPacksProgress(const Event& event) {
  constexpr int SPAN = LoadingProgress::END_PRELOAD_ASSETS - LoadingProgress::BEGIN_PRELOAD_ASSETS;
  Framework::setLoadingProgress(LoadingProgress::BEGIN_PRELOAD_ASSETS +
                                static_cast<int>(SPAN * event.data["progress"].toNumber()));
}

// However many packs have failed, the player is asked once for all of them.
void Lobby::onPackFailed() {
  if (std::exchange(_asksForPacks, true)) return;
  Message::showError("Resource pack loading error", "ERROR", "BUTTON_TRY_AGAIN", alive([this] {
                       _asksForPacks = false;
                       loadPacks();
                     }));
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
  Shops::begin();
  DepositsList::init();
  NextFrameEvent([] { Framework::dispatchEventWith(FwEventType::DIALOGS_INITIALIZED); });
}

void Lobby::displayLobby() {
  const auto& user = Framework::user();
  SoundManager::changeCollectionVolumeLevel(SoundManager::COLLECTION_MUSIC, user.musicLevel() / 100);
  SoundManager::changeCollectionVolumeLevel(SoundManager::COLLECTION_SOUNDS, user.soundLevel() / 100);
  SoundManager::changeCollectionVolumeLevel(SoundManager::COLLECTION_VOICE, user.voiceLevel() / 100);

  CheatPanel::offer();
  const std::string address = Settings::getSetting("RUN_LEVEL", false).toText();
  address.empty() ? beginLevel() : loadLevelFrom(address);
}

// A link may name a game to be watched.
void Lobby::loadLevelFrom(const std::string& address) {
  TrialLevel::load(address, alive([this](const std::optional<TrialLevel>& trial) {
                     if (trial) trial->install();
                     if (!trial || !tryToBegin(Framework::user().LastLevel())) beginLevel();
                   }));
}

void Lobby::show() {
  game().hide();
  GameFacade::model()->setState(GameState::LOBBY);
}

void Lobby::hideLobby() {
  ScreenLoader::show(alive([this] {
    if (!tryToBegin(Framework::user().LastLevel())) beginLevel();
    ScreenLoader::hide();
  }));
  PopupManager::hideAllPopups();
}

// The player's level. Should the game data lack it, or hold it broken, the nearest one before it.
void Lobby::beginLevel() {
  const auto& user = Framework::user();
  if (!Lives::instance().hasLives()) return wait(timeToNextLife(), "SHOP_LIVES_TITLE_2");
  const int last = static_cast<int>(CommonVariables::Levels().size());
  for (int level = std::min(user.Level(), last); level > 0; --level)
    if (tryToBegin(level)) return;
  wait("SERVER_ERROR_MESSAGE", "ERROR");
}

bool Lobby::tryToBegin(int level) {
  Framework::user().setLastLevel(level);
  const auto info = Userlevels::getLevelInfo(level);
  if (!info) return false;
  game().show();
  if (!game().startGame(*info, alive([this] { onLevelOver(); }))) return false;
  MobilePreloader::removePreloader();
  GameFacade::model()->setState(GameState::GAME);
  Debug::log("Level " + std::to_string(level) + " begins");
  return true;
}

void Lobby::onLevelOver() {
  ScreenLoader::show(alive([this] {
    game().hide();
    beginLevel();
    ScreenLoader::hide();
  }));
}

void Lobby::wait(const std::string& reason, std::string_view title) {
  game().hide();
  GameFacade::model()->setState(GameState::LOBBY);
  MobilePreloader::show();
  MobilePreloader::hideProgressMc();
  Message::showMessage(reason, title, "BUTTON_TRY_AGAIN", alive([this] { refreshAccount(); }));
}

void Lobby::refreshAccount() {
  CommonVariables::MainApp().callLobby("auth", {}, alive([this](const Value& answer) {
                                         CommonVariables::MainApp().doAuthUserDone(answer);
                                         beginLevel();
                                       }));
}

}  // namespace ravelo
