#include "app/MobileShell.h"

#include <algorithm>
#include <utility>

#include "account/billing/DepositsList.h"
#include "account/friends/MobilePreConnectToFacebook.h"
#include "account/friends/MobilePreConnectToFacebookChooseLogin.h"
#include "account/friends/SNProcessor.h"
#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "account/player/KnownServer.h"
#include "account/player/Login.h"
#include "account/player/Statistic.h"
#include "account/server/SetupLoader.h"
#include "account/server/WaitingCalls.h"
#include "base/Amf3.h"
#include "base/Json.h"
#include "base/JsonUtil.h"
#include "base/StringUtils.h"
#include "base/Text.h"
#include "embedded/deposits_android.h"
#include "embedded/game_data_json.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/device/LocalNotification.h"
#include "engine/device/MobileSetup.h"
#include "engine/events/FwEventType.h"
#include "engine/locale/Locale.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/settings/SettingsMobile.h"
#include "engine/settings/Versions.h"
#include "engine/setup/GameData.h"
#include "engine/setup/Urls.h"
#include "engine/start/LoadingProgress.h"
#include "engine/start/MobileMessage.h"
#include "engine/start/MobilePopups.h"
#include "engine/start/MobilePreloader.h"
#include "engine/storage/DeviceSettingsManager.h"
#include "engine/transport/ExternalInterfaceManager.h"
#include "engine/transport/Http.h"
#include "engine/transport/HttpChecker.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Layer.h"
#include "platform/http/HttpClient.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr double PROGRESS_SECONDS = 5;

// What the device knows of its player before any server has named him.
Value newGuest() {
  const auto now = std::to_string((Run::device().clock().unixMilliseconds() + 500) / 1000);
  return Value::map({{"firstVisitUT", now},
                     {"active", "1"},
                     {"lastVisitUT", now},
                     {"vendor", CapabilitiesFW::getVendor()},
                     {"connected", 0},
                     {"idExternal", "initial"},
                     {"authKey", "initial"},
                     {"network", SocialNetwork::SNCODE_GUEST}});
}

bool isOnPage() {
  return Run::device().page();
}

Value& mapOf(Value& value) {
  if (!value.isMap()) value = Value::map();
  return value;
}

}  // namespace

void MobileShell::begin(std::function<void()> goOn) {
  _startApplication = std::move(goOn);
  describeBuild();
  startNetwork();
  MobilePreloader::show();
  if (Settings::OFFLINE_BEHAVIOUR()) HttpChecker::start(Settings::SERVER_FOR_INITIAL_DATA() + "mmr.php");
  openDeviceSettings();
  writeFirstFiles();
  applySettings();
  isOnPage() ? startApplication() : getGameData();
}

void MobileShell::refuse(const std::string& problem) {
  describeBuild();
  GameData::init();
  Settings::setSetting("LANGUAGE", CapabilitiesFW::getLanguage());
  MobilePreloader::show();
  MobilePreloader::hideProgressMc();
  MobileMessage::show({.title = "oops", .message = problem, .yes = {"ok", [] { Run::device().exit(); }}});
  Debug::fatal("The game can't start: " + problem);
}

void MobileShell::describeBuild() {
  Settings::setSetting("PNAME", "ravelo");
  Settings::MOBILE() = !isOnPage();
  MobileSetup::init();
  if (!isOnPage()) {
    ExternalInterfaceManager::MODE() = ExternalInterfaceManager::MOBILE;
    ExternalInterfaceManager::callFunction() = MobileSetup::externalInterfaceCallFunction;
  }
  Run::device().addEventListener(Device::INVOKE, listener(&MobileShell::onInvoke));
  CapabilitiesFW::prepareDeviceInfo();
  Statistic::getMobileData();
  Settings::setSetting("MOBILE_MODE", "PRODUCTION");
  Settings::setSetting("MODE", "PRODUCTION");
  Settings::STANDALONE() = CapabilitiesFW::isStandalone();
  LocalNotification::init();
  Settings::setSetting("SERVER_FOR_INITIAL_DATA",
                       _setupServer.empty() ? SettingsMobile::INITIAL_SERVER_RELEASE() : Value(_setupServer));
}

// Where the device has a social network, players can log in.
void MobileShell::startNetwork() {
  auto* network = Run::device().network();
  if (!network) return;
  Settings::FB_ENABLED() = true;
  network->start(SettingsMobile::FB_APP_ID().toText(), alive([] {
                   Settings::FB_ANE_INITED() = true;
                   SocialNetwork::getSNProcesor(SocialNetwork::SNCODE_FACEBOOK).setReady(true);
                 }),
                 alive([](const std::string& link) {
                   // What follows the address may hold the player's keys.
                   Debug::log("Opened by " + Text::percentDecode(link.substr(0, link.find_first_of("?#"))));
                   Settings::FB_ANE_INITED() = false;
                 }));
}

void MobileShell::openDeviceSettings() {
  MobilePopups::setOnSetupErrorFunction(alive([this] { getGameData(); }));
  if (!isOnPage()) Framework::addEventListener(FwEventType::EXIT_APP, listener(&MobileShell::exitApp));
  if (CapabilitiesFW::isAndroid() || CapabilitiesFW::isAmazon())
    DeviceSettingsManager::setDirectoryType(Run::device().files().storage);
  DeviceSettingsManager::init(CapabilitiesFW::isIOS() ? "" : ApplicationDescriptor::NAME);
  KnownServer::open();
  _levelBefore = DeviceSettingsManager::getUserVO()["Level"].toInt();
  WaitingCalls::takeOver();
}

// At the first start the device gets a copy of what comes with the game.
void MobileShell::writeFirstFiles() {
  if (DeviceSettingsManager::getGameConfig().isNone())
    DeviceSettingsManager::saveGameConfig(Framework::assetManager().getObject("game_config"));
  if (DeviceSettingsManager::getGameData().isNone())
    DeviceSettingsManager::saveGameData(embedded::game_data_json);
  DepositsList::saveDepositsList(JsonUtil::decode(embedded::deposits_android));
  if (DeviceSettingsManager::getUserAuthData().isNone()) DeviceSettingsManager::saveUserAuthData(newGuest());
  if (DeviceSettingsManager::getUserVO().isNone()) {
    const auto record = Run::device().files().load("app:/initial_data/user.vo");
    if (!record) Debug::fatal("The starting record of a player is missing");
    DeviceSettingsManager::saveUserVO(record ? Amf3::read(*record).value : Value::map());
  }
  Framework::userRegistered() = isOnPage();  // until a server has said so
}

void MobileShell::applySettings() {
  Framework::setLoadingProgress(LoadingProgress::DEVICE_SETTINGS_LOADED);
  GameData::init();
  Settings::setSetting("SUPPRESS_CACHE", false);
  Settings::setSetting("NETWORK", SocialNetwork::SNCODE_GUEST);
  Settings::setSetting("LANGUAGE", CapabilitiesFW::getLanguage());
  Settings::setSetting("APP_ID_MOBILE", SettingsMobile::APP_ID_MOBILE());
  if (!isOnPage()) nameThePlayer();
  Locale::init();

  auto& device = Run::device();
  device.addEventListener(Device::ACTIVATE, listener(&MobileShell::onActivate));
  device.addEventListener(Device::DEACTIVATE, listener(&MobileShell::onDeactivate));
  Framework::addEventListener(Settings::EVENT_USER_AUTH_DATA_LOADED, listener(&MobileShell::getSettingsDone));
  Framework::addEventListener(Settings::EVENT_SETTINGS_DATA_LOAD_ERROR_FATAL,
                              listener(&MobileShell::onConnectionError));
  SocialNetwork::addEventListener(SocialNetworkEvents::SOCIAL_NETWORK_CHOOSE_BALANCE,
                                  listener([](const Event& event) {
                                    MobilePreConnectToFacebookChooseLogin::show(event.data["choose_balance"]);
                                  }));
  SocialNetwork::addEventListener(SocialNetworkEvents::LOGIN_FAILED, listener(&MobileShell::onLoginFailed));

  if (isOnPage()) return;
  _fakeProgress = LoadingProgress::DEVICE_SETTINGS_LOADED;
  device.topLayer()
      .clock()
      .tween(*this, PROGRESS_SECONDS)
      ->to(_fakeProgress, LoadingProgress::APP_LOADED)
      .onUpdate([this](double) { Framework::setLoadingProgress(_fakeProgress); });
}

void MobileShell::nameThePlayer() {
  const auto device = Run::device().identity().id(), player = Login::name();
  auto& parameters = mapOf(Settings::FLASHVARS());
  parameters.set("fv_eid", player);
  parameters.set("fv_gid", device);
  parameters.set("udid", device);
  mapOf(Settings::USER_AUTH_DATA()).set("idExternal", player);
}

void MobileShell::getGameData() {
  SetupLoader::loadSettings(false, true);
}

// A server of the player's own may know less than the device, or more. A new game begins only when he has
// heard of it.
void MobileShell::getSettingsDone() {
  const auto newGame = Settings::getSetting("NEW_GAME", false);
  const bool isHere = Framework::userRegistered() && isOwnMachine(Settings::SERVER_FOR_INITIAL_DATA());
  if (!newGame.isMap() || !isHere) return enter();
  if (newGame["level"].toInt() > 0) return offerGame(newGame);
  const int level = std::max(_levelBefore, DeviceSettingsManager::getUserVO()["Level"].toInt());
  level > 1 ? tellLoss(level) : enter();
}

void MobileShell::offerGame(const Value& found) {
  auto text = MobileSetup::hardcodedToken("game_is_found", Settings::LANGUAGE());
  text = Text::replaceAll(text, "{level}", found["level"].toText());
  const auto date = Locale::date(found["lastVisit"].toNumber());
  text = Text::replaceAll(text, "{date}", Text::replaceAll(date, " ", "\u00a0"));  // on one line
  const auto take = [this] {
    const auto fields =
        Value::map({{"act", "takeFoundGame"}, {"eid", Settings::USER_AUTH_DATA()["idExternal"]}});
    const auto onError = alive([this](const Value&) { onConnectionError(); });
    Http::SyncRequest(Urls::SETUP_URL(), fields, alive([this](const Value&) { getGameData(); }), {}, onError,
                      onError, {.useSuffix = false});
  };
  MobileMessage::show({.title = "message",
                       .message = text,
                       .yes = {"yes", alive(take)},
                       .no = {"no", alive([this] { enter(); })}});
}

void MobileShell::tellLoss(int level) {
  const auto text = MobileSetup::hardcodedToken("game_is_lost", Settings::LANGUAGE());
  MobileMessage::show({.title = "oops",
                       .message = Text::replaceAll(text, "{level}", std::to_string(level)),
                       .yes = {"continue", alive([this] { enter(); })},
                       .no = {"exit", [] { Run::device().exit(); }}});
}

void MobileShell::enter() {
  // Without a server nobody can log in or out: who was here last plays on.
  if (Settings::FB_ENABLED() && Framework::userRegistered())
    return MobilePreConnectToFacebook::enter(alive([this] { startApplication(); }));
  startApplication();
}

void MobileShell::onConnectionError() {
  MobilePopups::onSetupError();
}

void MobileShell::onLoginFailed() {
  if (!Framework::applicationIsReady()) MobilePopups::onConnectToFacebookError();
}

void MobileShell::startApplication() {
  Run::device().topLayer().clock().removeTweens(*this);
  Framework::setLoadingProgress(LoadingProgress::APP_LOADED);
  Settings::DISABLE_ANIMATION() = CapabilitiesFW::isSlowDevice();
  _startApplication();
  Framework::removeEventListener(Settings::EVENT_USER_AUTH_DATA_LOADED,
                                 listener(&MobileShell::getSettingsDone));
  Framework::removeEventListener(Settings::EVENT_SETTINGS_DATA_LOAD_ERROR_FATAL,
                                 listener(&MobileShell::onConnectionError));
}

// The player and the system.

// A link that has opened the game may carry parameters: "ravelo://play?maudau=1".
void MobileShell::onInvoke(const Event& event) {
  const auto link = event.data[0].toText();
  const auto parts = Text::split(link, "?");
  if (parts.size() != 2) return;
  auto parameters = Value::map();
  for (const auto pair : Text::split(parts[1], "&")) {
    const auto equals = pair.find('=');
    if (equals == pair.npos) return;
    parameters.set(Text::percentDecode(pair.substr(0, equals)), Text::percentDecode(pair.substr(equals + 1)));
  }
  mapOf(Settings::FLASHVARS()).set("additional_data", StringUtils::B64Encode(Json::write(parameters)));
}

void MobileShell::onActivate() {
  Run::device().setGameLayerRunning(true);
}
void MobileShell::onDeactivate() {
  Run::device().setGameLayerRunning(false);
}

void MobileShell::exitApp() {
  MobileMessage::show({.title = "exit",
                       .message = "are_you_sure",
                       .yes = {"yes", [] { Run::device().exit(); }},
                       .no = {"no"},
                       .inverseColors = true});
}

}  // namespace ravelo
