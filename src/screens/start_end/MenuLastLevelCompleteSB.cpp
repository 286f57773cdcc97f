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
  hide();
  const auto page = Settings::getSetting("COMMUNITY").toText();
  if (!page.empty()) Http::navigateToUrl(page, "_blank");
}

}  // namespace ravelo
