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

  // Loads the asset packs of the first screen; FwEventType::DIALOGS_INITIALIZED tells that all is there.
  void preloadAssets();
  // Begins before the servers have named the player, with what the last one who played here needs.
  static void loadAhead();
  // The first screen: the map, or the first level for somebody new.
  void displayLobby();

  // Behind the curtain. Dialogs close at once.
  void showWithLoader();     // the map
  void hideLobby();          // the level that was chosen last
  void restartWithLoader();  // the same one from its beginning

 private:
  void onPacksProgress(const Event& event);
  void onPacksLoaded();

  void connectMap();
  void preload(std::string_view place);
  void begin(std::string_view place, const std::function<void()>& arrive);
  void travel(std::string_view place, const std::function<void()>& arrive);
  void goElsewhere(std::string_view place);
  static void leave();
  static void rememberWorld();
  static void showMap();
  void startLevel();
  void loadLevelFrom(const std::string& address);

  int _progress = 0;  // percent
  int _trips = 0;
  std::string_view _firstPlace;
};

}  // namespace ravelo
