#include "screens/start_end/MenuLastLevelCompleteSB.h"

#include <string>

#include "engine/settings/Settings.h"
#include "engine/transport/Http.h"

namespace ravelo {

void MenuLastLevelCompleteSB::initialize() {
  onClick("MENU|CONTAINER|BTN_CONTINUE", &MenuLastLevelCompleteSB::openCommunity);
  onClick("MENU|CONTAINER|BTN_CLOSE", &MenuLastLevelCompleteSB::hide);
  animationButton(*getDialogElement("MENU|CONTAINER|BTN_CONTINUE"));
}

void MenuLastLevelCompleteSB::openCommunity() {
  constexpr std::string_view FALLBACK = "https://ravelo.example/community?ad=last_level";
  const auto page = Settings::getSetting("COMMUNITY").toText();
  Http::navigateToUrl(page.empty() ? FALLBACK : page, "_blank");
  hide();
}

}  // namespace ravelo
