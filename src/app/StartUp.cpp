#include "app/StartUp.h"

#include <string>

#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/device/MobileSetup.h"
#include "engine/events/FwEventType.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/start/LoadingProgress.h"
#include "engine/start/MobilePreloader.h"
#include "platform/assets/AssetManager.h"
#include "platform/loop/Device.h"

namespace ravelo {

void StartUp::begin() {
  Settings::setSetting("PNAME", "ravelo");
  Settings::setSetting("MOBILE_MODE", "PRODUCTION");
  Settings::setSetting("MODE", "PRODUCTION");
  Settings::setSetting("LANGUAGE", CapabilitiesFW::getLanguage());
  Settings::MOBILE() = true;
  Settings::STANDALONE() = !CapabilitiesFW::isAndroid() && !CapabilitiesFW::isIOS();
  MobileSetup::init();

  MobilePreloader::show();
  Framework::addEventListener(FwEventType::FRAMEWORK_INITIALIZED, listener(&StartUp::onFrameworkInitialized));
  Framework::initialize();
}

void StartUp::onFrameworkInitialized() {
  Framework::removeEventListener(FwEventType::FRAMEWORK_INITIALIZED,
                                 listener(&StartUp::onFrameworkInitialized));
  Framework::setLoadingProgress(LoadingProgress::BEGIN_PRELOAD_ASSETS);
  loadPacks();
}

void StartUp::loadPacks() {
  auto& assets = Framework::assetManager();
  for (const auto& name : Run::device().files().installed.list("packs"))
    if (name.ends_with(".pack")) assets.enqueue("app:/packs/" + name);

  assets.load(
      alive([] {
        Framework::setLoadingProgress(LoadingProgress::APP_READY);
        MobilePreloader::setText(MobileSetup::hardcodedToken("ready", Settings::LANGUAGE()));
        Debug::log("Ready");
      }),
      [](const std::string& problem, const std::string& asset) { Debug::error(asset + ": " + problem); },
      alive([](double ratio) {
        constexpr int SPAN = LoadingProgress::END_PRELOAD_ASSETS - LoadingProgress::BEGIN_PRELOAD_ASSETS;
        Framework::setLoadingProgress(LoadingProgress::BEGIN_PRELOAD_ASSETS + int(SPAN * ratio));
      }));
}

}  // namespace ravelo
