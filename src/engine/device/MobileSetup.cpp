#include "engine/device/MobileSetup.h"

#include "base/Text.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/settings/SettingsMobile.h"
#include "platform/assets/AssetManager.h"
#include "platform/http/HttpClient.h"

namespace ravelo {

MobileSetup::MobileSetup() : _tokens(Framework::assetManager().getObject("start_texts")) {}

void MobileSetup::init() {
  SettingsMobile::initSettings(Framework::assetManager().getObject("mobile_settings"));
}

std::string MobileSetup::hardcodedToken(std::string_view key, std::string_view language) {
  for (const auto& [name, texts] : Run::get<MobileSetup>()._tokens.entries())
    if (Text::equalsIgnoreCase(name, key))
      return (texts.has(language) ? texts[language] : texts["en"]).toText();
  return std::string(key);
}

Value MobileSetup::externalInterfaceCallFunction(std::string_view method, const Value& arguments) {
  if (method == "applicationReady") {
    Framework::removePreloader();
    return nullptr;
  }
  if (method == "navigateToUrl") {
    openInBrowser(arguments[0].toText());
    return nullptr;
  }
  if (method == "likeShow") return nullptr;
  return method == "getPermissions" ? "{}" : "";
}

}  // namespace ravelo
