#pragma once

#include <string>
#include <string_view>

#include "base/Lifetime.h"
#include "screens/game/GameField.h"

namespace ravelo {

// The hub: loads what the screens need and takes the player from one to the other.
//
// There is no map yet, so it begins the player's level by itself, and after each level the next one.
class Lobby : public Lifetime {
 public:
  static Lobby& getInstance();

  // Loads the asset packs and makes the dialogs; FwEventType::DIALOGS_INITIALIZED tells that all is there.
  void preloadAssets();
  // The first screen.
  void displayLobby();
  // Leaves the level at once, for the map.
  void show();
  // Begins the level that was chosen last, behind the curtain.
  void hideLobby();

 private:
  static GameField& game() { return GameField::getInstance(); }
  void loadPacks();  // those that are missing
  void onPacksProgress(const Event& event);
  void onPacksLoaded();
  void onPackFailed();

  void loadLevelFrom(const std::string& address);
  void beginLevel();
  bool tryToBegin(int level);
  void onLevelOver();
  // Tells why there is no level to play. The button looks again.
  void wait(const std::string& reason, std::string_view title);
  void refreshAccount();

  bool _asksForPacks = false;
};

}  // namespace ravelo
