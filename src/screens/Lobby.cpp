#include "screens/Lobby.h"

#include <algorithm>
#include <exception>
#include <optional>
#include <string>
#include <utility>

#include "account/billing/DepositsList.h"
#include "account/boosters/UserBoosters.h"
#include "account/levels/Userlevels.h"
#include "account/lives/Lives.h"
#include "account/mail/MessageCenter.h"
#include "account/player/FwUser.h"
#include "account/promotions/PromoManager.h"
#include "account/wheel/WheelController.h"
#include "base/EventDispatcher.h"
#include "base/Text.h"
#include "board/boosters/BoosterManager.h"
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
#include "screens/friends/FriendPickers.h"
#include "screens/game/GameField.h"
#include "screens/mail/MapPanelsRightSB.h"
#include "screens/map/MapContainer.h"
#include "screens/promotions/Promotions.h"
#include "screens/settings/ButtonSettingsSB.h"
#include "screens/shop/Shops.h"
#include "screens/start_end/LevelDialogs.h"
#include "screens/tutorial/Tutorial.h"
#include "screens/wheel/WheelDialogSB.h"
#include "ui/assets/AssetsPacksManager.h"
#include "ui/characters/SpineParser.h"
#include "ui/dialogs/GamePreloader.h"
#include "ui/dialogs/MessageDialogs.h"
#include "ui/dialogs/PopupManager.h"
#include "ui/dialogs/ScreenLoader.h"
#include "ui/sound/SoundLevels.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

// Kept on the device: the world in which the player stands, or nothing before he has won the first level.
constexpr std::string_view LAST_WORLD = "last_world";

GameField& game() {
  return GameField::getInstance();
}

ResourcesConfig::Packs packsOf(std::string_view place) {
  if (place != GameState::GAME) return ResourcesConfig::mapPacks(MapContainer::nextWorld());
  const int level = Framework::user().LastLevel();
  return ResourcesConfig::levelPacks(LocationList::getInstance().getWorld(level));
}

// The button that leads from one place to the other.
std::string_view buttonBeside(std::string_view place) {
  return place == GameState::GAME ? "SETTING_BACK_TO_MAP" : "BUTTON_PLAY";
}

}  // namespace

Lobby& Lobby::getInstance() {
  return Run::get<Lobby>();
}

// The start.

void Lobby::preloadAssets() {
  Framework::addEventListener(FwEventType::ASSETS_PACKS_LOADING_PROGRESS, listener(&Lobby::onPacksProgress));
  preload(Framework::user().FirstPlay() ? GameState::GAME : GameState::LOBBY);
}

// Whoever can't see the one screen begins with the other.
void Lobby::preload(std::string_view place) {
  auto& user = Framework::user();
  _firstPlace = place;
  if (place == GameState::GAME) user.setLastLevel(user.Level());
  AssetsPacksManager::changeTo(packsOf(place), alive([this] { onPacksLoaded(); }),
                               {buttonBeside(place), alive([this, place] {
                                  preload(place == GameState::GAME ? GameState::LOBBY : GameState::GAME);
                                })});
}

// The map, or the first level for somebody new, who has no world yet.
void Lobby::loadAhead() {
  const int world = Text::leadingInt(DeviceSettingsManager::getSetting(LAST_WORLD));
  AssetsPacksManager::loadAhead(world == 0 ? ResourcesConfig::levelPacks(1)
                                           : ResourcesConfig::mapPacks(world));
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
  Framework::addEventListener(FwEventType::HIDE_POPUPS_AND_MESSAGES,
                              listener([](const Event&) { PopupManager::hideAllPopups(); }));
  MessageDialogs::install();
  SpineParser::parseInstalled();
  DepositsList::init();
  Shops::begin();
  connectMap();
  Promotions::begin();
  LoginOffer::begin(alive([this] { showWithLoader(); }));
  NextFrameEvent([] { Framework::dispatchEventWith(FwEventType::DIALOGS_INITIALIZED); });
}

void Lobby::displayLobby() {
  SoundLevels::follow();
  CheatPanel::offer();
  const std::string address = Settings::getSetting("RUN_LEVEL", false).toText();
  if (!address.empty()) return loadLevelFrom(address);
  if (_firstPlace != GameState::GAME) {
    begin(GameState::LOBBY, [] { showMap(); });
    Promotions::showAtLogin();
    return MessageCenter::updateMessages(false);
  }
  if (!Lives::instance().hasLives()) return showWithLoader();  // the map tells when the next one comes
  begin(GameState::GAME, [this] { startLevel(); });
}

// Without a curtain, unless something goes wrong.
void Lobby::begin(std::string_view place, const std::function<void()>& arrive) {
  try {
    arrive();
  } catch (...) {
    Framework::uncaughtErrorHandler(std::current_exception());
    travel(place, arrive);
  }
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
  map.openLevel = [this](int level) { LevelDialogs::offerLevel(level, {.play = [this] { hideLobby(); }}); };
  map.openLives = Shops::pushLives;
  map.openEndOfRoad = LevelDialogs::showEndOfRoad;
  map.openWheel = [] { PopupManager::showPopup<WheelDialogSB>(); };
  map.tryShowWheel = [] {
    const bool isTime = !PopupManager::isNowPopupDisplayed() && WheelController::instance().tryShowPopup();
    if (isTime) MapHooks::get().openWheel();
    return isTime;
  };
  map.showPromo = [] { PromoManager::showNextPromo(PromoManager::PLACE_LOBBY); };
  map.explainLevel = Tutorial::showRoadPoint;
  ButtonSettingsSB::getInstance().putBoosterAway = [] {
    if (auto* level = game().scene()) level->boosters().destroy();
  };
  ButtonSettingsSB::getInstance().quitLevel = [] {
    auto* level = game().scene();
    if (level && level->isOver()) return level->surrender();  // there is no loss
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
// It stays down while the player is asked what to do about a screen that can't be shown.
void Lobby::travel(std::string_view place, const std::function<void()>& arrive) {
  PopupManager::hideAllPopups();
  const auto ifWanted = [this, trip = ++_trips](auto next) {  // only the last journey leads anywhere
    return alive([this, trip, next] { trip == _trips ? next() : ScreenLoader::hide(); });
  };
  const auto insteadGo = [ifWanted](auto where) {
    return ifWanted([where] { ScreenLoader::hideAfter(where); });
  };
  const AssetsPacksManager::OtherWay otherWay{buttonBeside(place),
                                              insteadGo([this, place] { goElsewhere(place); })};
  const auto enter = [=, this] {
    try {
      arrive();
      ScreenLoader::hide();
    } catch (...) {
      Framework::uncaughtErrorHandler(std::current_exception());
      Message::showMessageYesNo("ERROR_DESCRIPTION", "ERROR", "BUTTON_TRY_AGAIN", otherWay.button,
                                insteadGo([=, this] { travel(place, arrive); }), otherWay.go);
    }
  };
  const auto changeScreens = [this, place, trip = _trips] {
    if (trip != _trips) return;
    leave();
    GameFacade::model()->setState(place);
    AssetsPacksManager::loadAhead(packsOf(place));
  };
  ScreenLoader::show(
      ifWanted([=] { AssetsPacksManager::changeTo(packsOf(place), ifWanted(enter), otherWay); }),
      alive(changeScreens));
}

// To the map, or to the furthest level.
void Lobby::goElsewhere(std::string_view place) {
  if (place == GameState::GAME) return showWithLoader();
  auto& user = Framework::user();
  user.setLastLevel(user.Level());
  Userlevels::getLevelInfo(user.Level());
  hideLobby();
}

void Lobby::leave() {
  game().hide();
  MapPanelsRightSB::getInstance().hide();
  MapContainer::hideAll();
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
  MapContainer::showAll();
  MapPanelsRightSB::getInstance().show();
  ButtonSettingsSB::getInstance().show();
  MobilePreloader::removePreloader();
}

// One that is missing or broken leads back to the map.
void Lobby::startLevel() {
  GameFacade::model()->setState(GameState::GAME);
  AssetsPacksManager::loadExtraPacks();
  const auto info = Userlevels::lastLevelInfo();
  game().show();
  const LevelDialogs::Ways ways{
      .play = [this] { restartWithLoader(); },
      .toMap = [this] { showWithLoader(); },
      .toMapAfterLoss =
          [this] {
            travel(GameState::LOBBY, [] {
              showMap();
              PromoManager::showNextPromo(PromoManager::PLACE_ROUND_END);
            });
          },
      .toNextLevel =
          [this] {
            MapContainer::offerNextLevel();
            showWithLoader();
          },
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
