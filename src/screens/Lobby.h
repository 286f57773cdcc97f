#pragma once

#include <functional>
#include <string>

#include "base/Lifetime.h"

namespace ravelo {

// The hub: loads what the screens need, and takes the player from the map to a level and back.
class Lobby : public Lifetime {
 public:
  static Lobby& getInstance();

  // Loads the asset packs; FwEventType::DIALOGS_INITIALIZED tells that all is there.
  void preloadAssets();
  // The first screen: the map, or the first level for somebody new.
  void displayLobby();

  // At once.
  void show();         // the map
  void hide();         // the level that was chosen last
  void restartGame();  // the same one from its beginning

  // Behind the curtain. Dialogs close at once.
  void showWithLoader() { travel(&Lobby::show); }
  void hideLobby() { travel(&Lobby::hide); }
  void restartWithLoader() { travel(&Lobby::restartGame); }

 private:
  void loadPacks();  // those that are missing
  void onPacksProgress(const Event& event);
  void onPacksLoaded();
  void onPackFailed(const Event& event);

  void connectMap();
  void showAfterLoss();  // the map
  void travel(void (Lobby::*change)());
  void startLevel();
  void loadLevelFrom(const std::string& address);

  bool _asksForPacks = false;
};

}  // namespace ravelo
