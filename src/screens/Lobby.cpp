#include "screens/Lobby.h"

#include <algorithm>
#include <optional>
#include <string>
#include <utility>

#include "account/billing/DepositsList.h"
#include "account/boosters/UserBoosters.h"
#include "account/levels/Userlevels.h"
#include "account/lives/Lives.h"
#include "account/mail/MessageCenter.h"
#include "account/player/FwUser.h"
#include "account/wheel/WheelController.h"
#include "base/EventDispatcher.h"
#include "base/Text.h"
#include "board/scene/BubbleMain.h"
#include "engine/core/Framework.h"
#include "engine/core/GameFacade.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/events/GameState.h"
#include "engine/events/NextFrameEvent.h"
#include "engine/level/LocationList.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/start/LoadingProgress.h"
#include "engine/start/Message.h"
#include "engine/start/MobilePreloader.h"
#include "engine/storage/DeviceSettingsManager.h"
#include "match3/level/LevelInfo.h"
#include "screens/admin/CheatPanel.h"
#include "screens/game/GameField.h"
#include "screens/mail/MapPanelsRightSB.h"
#include "screens/map/MapScreen.h"
#include "screens/promotions/Promotions.h"
#include "screens/settings/ButtonSettingsSB.h"
#include "screens/shop/Shops.h"
#include "screens/start_end/LevelDialogs.h"
#include "screens/tutorial/Tutorial.h"
#include "screens/wheel/WheelDialogSB.h"
#include "ui/assets/AssetsPacksManager.h"
#include "ui/dialogs/GamePreloader.h"
#include "ui/dialogs/MessageDialogs.h"
#include "ui/dialogs/PopupManager.h"
#include "ui/dialogs/ScreenLoader.h"
#include "ui/sound/SoundLevels.h"
#include "ui/sound/SoundManager.h"

namespace ravelo {

namespace {

// Kept on the device: the world in which the player was last, or nothing before he has left the first level.
constexpr std::string_view LAST_WORLD = "last_world";

GameField& game() {
  return GameField::getInstance();
}

// The map, or the first level for somebody new, who has no world yet.
ResourcesConfig::Packs firstPacks(int world) {
  return world == 0 ? ResourcesConfig::levelPacks(1) : ResourcesConfig::mapPacks(world);
}

ResourcesConfig::Packs packsOf(std::string_view place) {
  const auto& user = Framework::user();
  if (place == GameState::GAME)
    return ResourcesConfig::levelPacks(LocationList::getInstance().getWorld(user.LastLevel()));
  return ResourcesConfig::mapPacks(user.anotherWorld() ? user.world() : user.currentWorld());
}

}  // namespace

Lobby& Lobby::getInstance() {
  return Run::get<Lobby>();
}

// The start.

void Lobby::preloadAssets() {
  const auto& user = Framework::user();
  Framework::addEventListener(FwEventType::ASSETS_PACKS_LOADING_PROGRESS, listener(&Lobby::onPacksProgress));
  AssetsPacksManager::changeTo(firstPacks(user.FirstPlay() ? 0 : user.currentWorld()),
                               alive([this] { onPacksLoaded(); }));
}

void Lobby::loadAhead() {
  AssetsPacksManager::loadAhead(firstPacks(Text::leadingInt(DeviceSettingsManager::getSetting(LAST_WORLD))));
}

// Where other packs are wanted than those that were loaded ahead, it begins anew.
void Lobby::onPacksProgress(const Event& event) {
  constexpr int SPAN = LoadingProgress::END_PRELOAD_ASSETS - LoadingProgress::BEGIN_PRELOAD_ASSETS;
  _progress = std::max(_progress, static_cast<int>(SPAN * event.data["progress"].toNumber()));
  Framework::setLoadingProgress(LoadingProgress::BEGIN_PRELOAD_ASSETS + _progress);
}

void Lobby::onPacksLoaded() {
  Framework::removeEventListener(FwEventType::ASSETS_PACKS_LOADING_PROGRESS,
                                 listener(&Lobby::onPacksProgress));
  Framework::setLoadingProgress(LoadingProgress::END_PRELOAD_ASSETS);
  UserBoosters::init();
  GameFacade::model()->setState(GameState::LOBBY);
  Framework::setLoadingProgress(LoadingProgress::DIALOG_INITIALIZED);
  GamePreloader::listenToBus();
  MessageDialogs::install();
  DepositsList::init();
  Shops::begin();
  connectMap();
  Promotions::begin();
  NextFrameEvent([] { Framework::dispatchEventWith(FwEventType::DIALOGS_INITIALIZED); });
}

void Lobby::displayLobby() {
  SoundLevels::apply();
  CheatPanel::offer();
  const std::string address = Settings::getSetting("RUN_LEVEL", false).toText();
  if (!address.empty()) return loadLevelFrom(address);
  if (!Framework::user().FirstPlay()) {
    showMap();
    Promotions::showAtLogin();
    return MessageCenter::updateMessages(false);
  }
  if (!Lives::instance().hasLives()) return showWithLoader();  // the map tells when the next one comes
  Framework::user().setLastLevel(1);
  startLevel();
}

// A link may name a game to be watched.
void Lobby::loadLevelFrom(const std::string& address) {
  TrialLevel::load(address, alive([this](const std::optional<TrialLevel>& trial) {
                     if (!trial) return showWithLoader();
                     trial->install();
                     hideLobby();
                   }));
}

// What the map leaves to others.
void Lobby::connectMap() {
  auto& map = MapHooks::get();
  map.openLevel = [this](int level) {
    LevelDialogs::offerLevel(level,
                             {.play = [this] { hideLobby(); },
                              .toMap = [] {},
                              .toNextLevel = [] {},
                              .askForLives = [] { Shops::showLives(); },
                              .showBoosterShop = [](std::string_view code) { Shops::showBoosters(code); }});
  };
  map.openLives = [](int) { Shops::pushLives(); };
  map.openEndOfRoad = [] { LevelDialogs::showEndOfRoad(); };
  map.openCoinShop = [] { Shops::showPacks(); };
  map.openWheel = [] { PopupManager::showPopup<WheelDialogSB>(); };
  map.tryShowWheel = [] {
    const bool isTime = WheelController::instance().tryShowPopup();
    if (isTime) MapHooks::get().openWheel();
    return isTime;
  };
  map.showPromo = [] { Promotions::showOnMap(); };
  map.closeSettings = [] { ButtonSettingsSB::getInstance().closeMenu(); };
  map.explainLevel = [](int level, const MapHooks::WhenDone& whenDone) {
    Tutorial::showRoadPoint(level, MapScreen::getRoadPoint(level), whenDone);
  };
  ButtonSettingsSB::getInstance().quitLevel = [] {
    LevelDialogs::askToQuit([] {
      if (auto* scene = game().scene()) scene->surrender();
    });
  };
}

// From one screen to the other.

void Lobby::showWithLoader() {
  travel(GameState::LOBBY, [] { showMap(); });
}

void Lobby::hideLobby() {
  SoundManager::stop(SoundManager::COLLECTION_MUSIC, SoundNames::MUSIC_ON_MAP);
  travel(GameState::GAME, [this] { startLevel(); });
}

void Lobby::restartWithLoader() {
  hideLobby();
}

// The curtain may be down already: whatever the next screen opens must stay. The old screen goes before the
// new one's pictures come, since memory holds those of one alone. They come while the curtain is looked at.
void Lobby::travel(std::string_view place, std::function<void()> arrive) {
  PopupManager::hideAllPopups();
  const auto ifWanted = [this, trip = ++_trips](auto next) {  // only the last journey leads anywhere
    return alive([this, trip, next] { trip == _trips ? next() : ScreenLoader::hide(); });
  };
  const auto changeScreens = [this, place, trip = _trips] {
    if (trip != _trips) return;
    leave();
    GameFacade::model()->setState(place);
    AssetsPacksManager::loadAhead(packsOf(place));
  };
  ScreenLoader::show(ifWanted([place, ifWanted, arrive = std::move(arrive)] {
                       AssetsPacksManager::changeTo(packsOf(place), ifWanted([arrive] {
                                                      arrive();
                                                      ScreenLoader::hide();
                                                    }));
                     }),
                     alive(changeScreens));
}

void Lobby::leave() {
  game().hide();
  MapPanelsRightSB::getInstance().hide();
  MapScreen::hide();
  ButtonSettingsSB::getInstance().hide();
}

// The next start begins there.
void Lobby::rememberWorld() {
  const auto& user = Framework::user();
  const auto world = user.Level() > 1 ? std::to_string(user.world()) : "";
  if (DeviceSettingsManager::getSetting(LAST_WORLD) != world)
    DeviceSettingsManager::setSetting(LAST_WORLD, world);
}

void Lobby::showMap() {
  GameFacade::model()->setState(GameState::LOBBY);
  SoundManager::play(SoundManager::COLLECTION_MUSIC, SoundNames::MUSIC_ON_MAP,
                     {.loop = SoundManager::ENDLESS});
  rememberWorld();
  MapScreen::show();
  MapPanelsRightSB::getInstance().show();
  ButtonSettingsSB::getInstance().show();
  MobilePreloader::removePreloader();
}

// One that is missing or broken leads back to the map.
void Lobby::startLevel() {
  GameFacade::model()->setState(GameState::GAME);
  const auto info = Userlevels::lastLevelInfo();
  game().show();
  const LevelDialogs::Ways ways{
      .play = [this] { restartWithLoader(); },
      .toMap = [this] { showWithLoader(); },
      .toMapAfterLoss =
          [this] {
            travel(GameState::LOBBY, [] {
              showMap();
              Promotions::showAfterLoss();
            });
          },
      .toNextLevel =
          [this] {
            MapScreen::offerNextLevel();
            showWithLoader();
          },
      .askForLives = [] { Shops::showLives(); },
      .showBoosterShop = [](std::string_view code) { Shops::showBoosters(code); },
  };
  if (!info || !game().startGame(*info, ways)) {
    showWithLoader();
    return Message::showError("SERVER_ERROR_MESSAGE");
  }
  ButtonSettingsSB::getInstance().show();
  MobilePreloader::removePreloader();
  Debug::log("Level " + std::to_string(info->level) + " begins");
}

}  // namespace ravelo
