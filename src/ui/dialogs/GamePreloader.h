#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "ui/dialogs/UIContainer.h"

namespace ravelo {

// Darkens the screen and turns a wheel of lamps while the game waits for something: a purchase, a pack, a
// server. Each wait has a name; the overlay goes with the last of them, or when the longest wait is over.
//
//   GamePreloader::preloaderShowForAction("BILLING");
//   ...
//   GamePreloader::preloaderHideForAction("BILLING");
//
// Lower rooms ask by FwEventType::MAIN_APP_SHOW_PRELOADER and MAIN_APP_HIDE_PRELOADER with {action}.
class GamePreloader : public UIContainer {
 public:
  static GamePreloader& getInstance() { return instanceOf<GamePreloader>(); }
  GamePreloader();

  static constexpr int LONGEST_WAIT = 60000;  // milliseconds
  // Nothing happens before the game is ready: the loading screen stands there.
  static void preloaderShowForAction(std::string_view action, int time = LONGEST_WAIT);
  static void preloaderHideForAction(std::string_view action);

  // Hears the bus from now on.
  static void listenToBus();

 private:
  struct Waits;

  void initialize() override;
  void onBack() override {}  // what is awaited can't be left
};

}  // namespace ravelo
