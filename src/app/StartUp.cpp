#include "app/StartUp.h"

#include <utility>

#include "account/facade/ApplicationListeners.h"
#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "account/lives/Lives.h"
#include "account/mail/MessageCenter.h"
#include "account/player/FwUser.h"
#include "account/player/KnownServer.h"
#include "account/player/Login.h"
#include "account/server/Application.h"
#include "account/server/PopupsProcessor.h"
#include "account/server/ScreenHooks.h"
#include "account/server/SetupLoader.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/events/FwEventType.h"
#include "engine/events/NextFrameEvent.h"
#include "engine/locale/Locale.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/start/LoadingProgress.h"
#include "engine/start/Message.h"
#include "engine/start/MobilePopups.h"
#include "engine/storage/CacheColtroller.h"
#include "engine/transport/ExternalInterfaceManager.h"
#include "platform/loop/Device.h"
#include "screens/Lobby.h"
#include "screens/page/WebPage.h"
#include "ui/dialogs/PopupManager.h"
#include "ui/input/KeyboardManager.h"
#include "ui/input/MouseManager.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

constexpr int PROFILE_PATIENCE = 5000;  // milliseconds
constexpr CacheColtroller::Limits MEMORY{
    .refreshInterval = 1000, .warningMemory = 150u << 20, .forcedCleanInterval = 30'000};

// What lower rooms ask of those above them.
void connectRooms() {
  auto& hooks = ScreenHooks::get();
  hooks.startPopups = PopupManager::start;
  hooks.stopPopups = [] {
    PopupManager::stop();
    PopupManager::clearDisplayList();
  };
}

}  // namespace

void StartUp::begin() {
  connectRooms();
  KeyboardManager::catchKeyboard();  // else the system takes the back key, and ends the game
  auto& mouse = MouseManager::getInstance();
  mouse.defaultFunctionClick = mouse.listener(
      [](const Event&) { SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::CLICK); });
  _shell.begin(alive([this] { startApplication(); }));
  Lobby::loadAhead();
}

void StartUp::startApplication() {
  CacheColtroller::getInstance().start(Settings::MOBILE() ? MEMORY : CacheColtroller::Limits{});
  initializeFramework();
}

void StartUp::initializeFramework() {
  const auto& device = Run::device();
  if (device.width() <= 0 || device.height() <= 0) {  // the system has not told the size yet
    NextFrameEvent(alive([this] { initializeFramework(); }));
    return;
  }
  Framework::addEventListener(FwEventType::FRAMEWORK_INITIALIZED, listener(&StartUp::onFrameworkInitialized));
  Framework::initialize();
}

void StartUp::onFrameworkInitialized() {
  Framework::removeEventListener(FwEventType::FRAMEWORK_INITIALIZED,
                                 listener(&StartUp::onFrameworkInitialized));
  KnownServer::open();  // a page names its server only now
  Framework::setLoadingProgress(LoadingProgress::FRAMEWORK_INITIALIZED);
  Framework::addEventListener(Settings::EVENT_USER_DATA_LOADED, listener(&StartUp::onUserDataLoaded));
  Framework::addEventListener(Settings::EVENT_SETTINGS_DATA_LOAD_ERROR_FATAL,
                              listener(&StartUp::onConnectionError));
  loadUserData();
}

void StartUp::loadUserData() {
  SetupLoader::loadSettings(true);
}

void StartUp::onConnectionError() {
  MobilePopups::onConnectionError(alive([this] { loadUserData(); }));
}

void StartUp::onUserDataLoaded() {
  Framework::setLoadingProgress(LoadingProgress::SETTINGS_LOADED);
  CommonVariables::initializeVariables();
  Locale::init();

  auto& application = CommonVariables::MainApp();
  auto& user = Framework::user();
  application.createUser();
  Lives::instance();  // some may have grown back while the game was closed
  Login::confirm(Settings::USER_AUTH_DATA());
  Debug::log("ExternalID [" + user.ExternalID() + "]");
  application.doAuthUserDone(Settings::USER_DATA());
  if (SocialNetwork::isGuest()) SocialNetwork::addUser(user.ExternalID(), user.shared_from_this());
  application.initializeApplication();

  ApplicationListeners::addListeners();
  WebPage::addCallbacks();
  Framework::removeEventListener(Settings::EVENT_USER_DATA_LOADED, listener(&StartUp::onUserDataLoaded));
  Framework::removeEventListener(Settings::EVENT_SETTINGS_DATA_LOAD_ERROR_FATAL,
                                 listener(&StartUp::onConnectionError));
  Framework::setLoadingProgress(LoadingProgress::APP_INITIALIZED);
  NextFrameEvent(alive([this] { waitForNetwork(); }));
}

// On the web the page brings the social network, and may still be busy with it.
void StartUp::waitForNetwork() {
  if (!CapabilitiesFW::isWEB() || ExternalInterfaceManager::call("getSocialNetworkInitialized").toFlag())
    return loadProfile();
  ExternalInterfaceManager::addCallback("ASSocialNetworkInit", [this](const Value&) {
    if (!std::exchange(_isNetworkReady, true)) loadProfile();
    return nullptr;
  });
}

void StartUp::loadProfile() {
  SocialNetwork::addEventListener(SocialNetworkEvents::EXTERNAL_USER_DATA_LOADED,
                                  listener(&StartUp::onProfileLoaded));
  _profileTimer = Run::device().timers().callAfter(PROFILE_PATIENCE, alive([this] { onProfileLoaded(); }));
  SocialNetwork::loadInfo();  // who has just logged out has one at once
}

void StartUp::onProfileLoaded() {
  SocialNetwork::removeEventListener(SocialNetworkEvents::EXTERNAL_USER_DATA_LOADED,
                                     listener(&StartUp::onProfileLoaded));
  Run::device().timers().cancel(_profileTimer);
  Framework::setLoadingProgress(LoadingProgress::EXTERNAL_USER_DATA_READY);
  ApplicationListeners::loadPermittedFriends();
  Framework::addEventListener(FwEventType::DIALOGS_INITIALIZED, listener(&StartUp::onDialogsInitialized));
  NextFrameEvent([] { Lobby::getInstance().preloadAssets(); });
}

void StartUp::onDialogsInitialized() {
  Framework::removeEventListener(FwEventType::DIALOGS_INITIALIZED, listener(&StartUp::onDialogsInitialized));
  ExternalInterfaceManager::call("setCapabilities", Value::list({CapabilitiesFW::capabilitiesString()}));
  Framework::setLoadingProgress(LoadingProgress::APP_READY);
  ExternalInterfaceManager::call("applicationReady");
  if (CapabilitiesFW::isWEB()) Framework::removePreloader();   // the page knows its own alone
  NextFrameEvent(alive([this] { setApplicationIsReady(); }));  // whatever fails here
  CommonVariables::MainApp().updateUserData();
  Lobby::getInstance().displayLobby();
  PopupsProcessor::startPopups();
  MessageCenter::autoUpdate();
  SoundManager::startSoundsPreloading();
}

void StartUp::setApplicationIsReady() {
  Framework::dispatchEventWith(FwEventType::APP_LOAD_AND_READY);
  Framework::applicationIsReady() = true;
  Debug::log("Ready");
  const Value news = Run::device().identity().isKept() ? Settings::getSetting("MESSAGE_AT_START", false)
                                                       : "NOTHING_IS_SAVED";
  const auto text = news.isList() ? Locale::localizeText(news) : news.toText();
  if (!text.empty()) Message::showMessage(text);
}

}  // namespace ravelo
