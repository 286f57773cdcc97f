#include "app/OfflineStart.h"

#include <utility>

#include "account/server/SetupLoader.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/settings/Settings.h"
#include "engine/transport/HttpChecker.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr int PATIENCE = 3000, REGISTRATION_INTERVAL = 5000;  // milliseconds

}  // namespace

void OfflineStart::begin(std::function<void()> goOn) {
  _goOn = std::move(goOn);
  if (HttpChecker::hasReported()) return askForSettings();
  for (const auto report : {FwEventType::HTTP_AVAILABLE, FwEventType::HTTP_NOT_AVAILABLE})
    Framework::addEventListener(report, listener(&OfflineStart::askForSettings));
  Run::device().timers().callAfter(PATIENCE, alive([this] { askForSettings(); }));
}

void OfflineStart::askForSettings() {
  if (std::exchange(_hasAsked, true)) return;
  for (const auto report : {FwEventType::HTTP_AVAILABLE, FwEventType::HTTP_NOT_AVAILABLE})
    Framework::removeEventListener(report, listener(&OfflineStart::askForSettings));
  Framework::addEventListener(Settings::EVENT_SETTINGS_LOADED, listener(&OfflineStart::onSettingsLoaded));
  SetupLoader::loadSettings();
}

void OfflineStart::onSettingsLoaded() {
  Framework::removeEventListener(Settings::EVENT_SETTINGS_LOADED, listener(&OfflineStart::onSettingsLoaded));
  if (!HttpChecker::connectionAvailable()) return finish();
  Framework::addEventListener(Settings::EVENT_USER_DATA_LOADED, listener(&OfflineStart::finish));
  Framework::addEventListener(Settings::EVENT_USER_DATA_LOAD_ERROR, listener(&OfflineStart::finish));
  SetupLoader::loadUserData(true);
}

void OfflineStart::finish() {
  Framework::removeEventListener(Settings::EVENT_USER_DATA_LOADED, listener(&OfflineStart::finish));
  Framework::removeEventListener(Settings::EVENT_USER_DATA_LOAD_ERROR, listener(&OfflineStart::finish));
  Run::device().timers().callAfter(REGISTRATION_INTERVAL, alive([this] { tryToRegisterUser(); }));
  std::exchange(_goOn, {})();
}

void OfflineStart::tryToRegisterUser() {
  Run::device().timers().callAfter(REGISTRATION_INTERVAL, alive([this] { tryToRegisterUser(); }));
  if (Framework::userRegistered() || !HttpChecker::connectionAvailable()) return;
  SetupLoader::loadSettings();  // with the addresses of the game server
  SetupLoader::loadUserData(true, true);
}

}  // namespace ravelo
