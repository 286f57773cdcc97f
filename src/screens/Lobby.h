#pragma once

#include "base/Lifetime.h"

namespace ravelo {

// The hub: loads what the screens need and takes the player from one to the other.
//
// There are no screens yet. It tells which level waits for the player.
class Lobby : public Lifetime {
 public:
  static Lobby& getInstance();

  // Loads the asset packs and makes the dialogs; FwEventType::DIALOGS_INITIALIZED tells that all is there.
  void preloadAssets();
  // The first screen.
  void displayLobby();

 private:
  void onPacksProgress(const Event& event);
  void onPacksLoaded();
  void onPackFailed();
};

}  // namespace ravelo
