#pragma once

#include "base/Lifetime.h"
#include "screens/game/GameField.h"

namespace ravelo {

// The hub: loads what the screens need and takes the player from one to the other.
//
// There is no map yet: it names the level that waits for the player, and a press begins it.
class Lobby : public Lifetime {
 public:
  static Lobby& getInstance();

  // Loads the asset packs and makes the dialogs; FwEventType::DIALOGS_INITIALIZED tells that all is there.
  void preloadAssets();
  // The first screen.
  void displayLobby();

 private:
  static GameField& game() { return GameField::getInstance(); }
  void onPacksProgress(const Event& event);
  void onPacksLoaded();
  void onPackFailed();
  void onPress(const Event& event);
};

}  // namespace ravelo
