#include "screens/start_end/LevelDialogs.h"

#include "screens/start_end/MenuLastLevelCompleteSB.h"
#include "screens/start_end/MenuLevelStartSB.h"
#include "screens/start_end/MenuLevelWonSB.h"
#include "screens/start_end/MenuLoseGameSB.h"
#include "screens/start_end/MenuQuitLevelSB.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {

// Boosters stay checked until the player leaves the dialog, whatever steps in front of it meanwhile.
void LevelDialogs::offerLevel(int level, const Ways& ways) {
  PopupManager::pushPopup<MenuLevelStartSB>(level, ways, StartBoosterPanel::noneChecked());
}

void LevelDialogs::showWon(const LevelEnd& end, const Ways& ways) {
  PopupManager::pushPopup<MenuLevelWonSB>(end, ways);
}

void LevelDialogs::showLost(int level, const Ways& ways) {
  PopupManager::pushPopup<MenuLoseGameSB>(level, ways, StartBoosterPanel::noneChecked());
}

void LevelDialogs::askToQuit(std::function<void()> quit) {
  PopupManager::pushPopup<MenuQuitLevelSB>(std::move(quit));
}

void LevelDialogs::showEndOfRoad() {
  PopupManager::pushPopup<MenuLastLevelCompleteSB>();
}

}  // namespace ravelo
