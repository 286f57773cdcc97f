#pragma once

#include <functional>
#include <string>
#include <string_view>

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

  // Behind the curtain. Dialogs close at once.
  void showWithLoader();     // the map
  void hideLobby();          // the level that was chosen last
  void restartWithLoader();  // the same one from its beginning

 private:
  void loadPacks();  // those that are missing
  void onPacksProgress(const Event& event);
  void onPacksLoaded();
  void onPackFailed(const Event& event);

  void connectMap();
  void travel(std::string_view place, std::function<void()> arrive);
  static void leave();
  static void showMap();
  void startLevel();
  void loadLevelFrom(const std::string& address);

  bool _asksForPacks = false;
  int _trips = 0;
};

}  // namespace ravelo
