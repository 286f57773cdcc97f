#include "engine/core/Framework.h"

#include "base/Text.h"
#include "embedded/letters.h"
#include "embedded/toplayer.h"
#include "engine/core/Run.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/events/FwEventType.h"
#include "engine/events/NextFrameEvent.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/start/MobilePreloader.h"
#include "engine/storage/DeviceCacheManager.h"
#include "engine/transport/Exception.h"
#include "engine/transport/ExternalInterfaceManager.h"
#include "engine/transport/Time.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Layer.h"
#include "platform/loop/Device.h"
#include "platform/native/ErrorStack.h"
#include "platform/text/Fonts.h"

namespace ravelo {

namespace {

Framework& self() {
  return Run::get<Framework>();
}

}  // namespace

Framework::Framework()
    : _fonts(std::make_unique<Fonts>(Run::device().renderer(),
                                     Run::device().files().installed.path() / "fonts", embedded::letters)) {
  _fonts->setErrorHandler([](const std::string& problem) {
    Debug::error(problem);
    Exception("fonts", problem);
  });
}

Framework::~Framework() = default;

void Framework::initialize() {
  auto& framework = self();
  if (framework._isInitialized) return;
  if (auto& parameters = Settings::FLASHVARS(); parameters.size() == 0)
    parameters = ExternalInterfaceManager::call("getFlashVars");
  Settings::init();
  Time::initialize();
  auto& device = Run::device();
  Debug::log("Client timezone offset: " + Text::fromNumber(device.clock().timeZoneOffset() / 60.0) +
             " hours.");
  for (const auto& face : fonts().list())
    Debug::log(face);
  DeviceCacheManager::init();

  calculateOffsetsAndScaleFactor();
  device.addEventListener(Device::RESIZE, framework.listener(&Framework::onResize));
  device.addEventListener(Device::FULL_SCREEN, framework.listener(&Framework::onFullScreen));
  device.addEventListener(Device::GAME_LAYER_READY, framework.listener(&Framework::onGameLayerReady));
  device.createGameLayer();
  framework._isInitialized = true;  // else the player tries again
}

void Framework::onGameLayerReady() {
  Run::device().setGameLayerRunning(true);
  calculateOffsetsAndScaleFactor();
  NextFrameEvent([] { dispatchEventWith(FwEventType::FRAMEWORK_INITIALIZED); });
}

void Framework::onResize(const Event& event) {
  calculateOffsetsAndScaleFactor();
  dispatchEvent(event);
}

void Framework::onFullScreen(const Event& event) {
  dispatchEvent(event);
}

bool Framework::isFullscreen() {
  return Run::device().isFullScreen();
}
void Framework::fullscreenModeOn() {
  if (!Settings::MOBILE()) Run::device().setFullScreen(true);
}
void Framework::fullscreenModeOff() {
  if (!Settings::MOBILE()) Run::device().setFullScreen(false);
}
void Framework::fullscreenModeChange() {
  isFullscreen() ? fullscreenModeOff() : fullscreenModeOn();
}

void Framework::calculateOffsetsAndScaleFactor() {
  auto& device = Run::device();
  device.setSceneLimits({Settings::APP_WIDTH(), Settings::APP_HEIGHT(), Settings::MIN_SCREEN_ASPECT_RATIO,
                         Settings::MAX_SCREEN_ASPECT_RATIO, Settings::TARGET_SCREEN_ASPECT_RATIO});
  if (device.width() <= 0 || device.height() <= 0) return;  // the system has not told the size yet
  Settings::SCENE_WIDTH() = device.sceneFit().width;
  Settings::SCENE_HEIGHT() = device.sceneFit().height;
}

Stage& Framework::stage() {
  return Run::device().topLayer().stage();
}
Layer* Framework::fStarling() {
  return Run::device().gameLayer();
}
Stage* Framework::stageStarling() {
  return fStarling() ? &fStarling()->stage() : nullptr;
}
FrameClock& frames() {
  return Framework::fStarling()->clock();
}

bool Framework::stageIsHorizontal() {
  return Run::device().width() > Run::device().height();
}

AssetManager& Framework::assetManager() {
  auto& manager = self()._assetManager;
  if (!manager) {
    auto& device = Run::device();
    manager = std::make_unique<AssetManager>(device.renderer(), device.worker(), device.files());
    if (const auto problem = manager->addPack(embedded::toplayer); !problem.empty()) Debug::error(problem);
  }
  return *manager;
}
Fonts& Framework::fonts() {
  return *self()._fonts;
}

void Framework::setLoadingProgress(int percent) {
  MobilePreloader::setProgress(percent);
}
void Framework::removePreloader() {
  MobilePreloader::removePreloader();
}

bool& Framework::applicationIsReady() {
  return self()._applicationIsReady;
}
bool& Framework::userRegistered() {
  return self()._userRegistered;
}
bool& Framework::displayListClicked() {
  return self()._displayListClicked;
}

Value Framework::getRunningFlashVersion() {
  const auto& version = CapabilitiesFW::capabilities().version;
  auto numbers = Value::list();
  for (const auto number : Text::split(std::string_view(version).substr(version.find(' ') + 1), ","))
    numbers.push(number);
  return numbers;
}

void Framework::uncaughtErrorHandler(std::exception_ptr error) {
  try {
    std::rethrow_exception(error);
  } catch (const std::exception& exception) {
    Debug::error("uncaught: " + std::string(exception.what()));
    const auto stack = stackOf(exception);
    Exception("uncaught", exception.what(), stack.empty() ? exception.what() : stack);
  } catch (...) {
    Debug::error("uncaught: an unknown error");
    Exception("uncaught", "an unknown error");
  }
}

}  // namespace ravelo
