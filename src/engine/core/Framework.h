#pragma once

#include <exception>
#include <memory>
#include <string>
#include <string_view>

#include "base/Lifetime.h"
#include "base/Value.h"
#include "engine/core/Run.h"
#include "engine/events/EventDispatcherFW.h"

namespace ravelo {

class AssetManager;
class Fonts;
class FrameClock;
class FwUser;
class Layer;
class Stage;

// The root of the game: the bus, whose events FwEventType and ApplicationEventType name, the picture, and
// what else is there for the whole run.
class Framework : public Lifetime, public EventDispatcherFW {
 public:
  Framework();
  ~Framework();

  // Takes the start parameters over, creates the game layer and fits the scene to the window. On the frame
  // after, FwEventType::FRAMEWORK_INITIALIZED tells that screens can be built. Once a run.
  static void initialize();

  // The picture. The native stage lies above the game, counts in window pixels and is always there; the
  // game's layer and its stage come with initialize().
  static Stage& stage();
  static Layer* fStarling();
  static Stage* stageStarling();
  static bool stageIsHorizontal();
  // Fits the scene to the window again: after a change of the design size.
  static void calculateOffsetsAndScaleFactor();

  // A game on a web page may fill the whole screen. An application can't: the system decides there. Device
  // tells each change, and so does the bus: Device::FULL_SCREEN.
  static bool isFullscreen();
  static void fullscreenModeOn();
  static void fullscreenModeOff();  // before a window opens outside the game
  static void fullscreenModeChange();

  // The player. The record itself stands in account/player/FwUser.h, which whoever reads it includes.
  template <class Record = FwUser>
  static Record& user() {
    return *Run::get<typename Record::Player>().record;
  }

  // Pictures, documents and typefaces. What the loading screen and the first boxes need is there at once.
  static AssetManager& assetManager();
  static Fonts& fonts();

  // Start-up.
  static void setLoadingProgress(int percent);
  static void removePreloader();
  static bool& applicationIsReady();
  static bool& userRegistered();  // whether the server knows this device's player

  // Set while a press belongs to the native stage. Such a press never reaches the game layer, so it stays
  // false; buttons may ask all the same.
  static bool& displayListClicked();

  // The runtime's version: four numbers, as texts in a list.
  static Value getRunningFlashVersion();

  // Gets every error that no one has caught. The run goes on.
  static void uncaughtErrorHandler(std::exception_ptr error);

 private:
  void onGameLayerReady();
  void onResize(const Event& event);
  void onFullScreen(const Event& event);

  std::unique_ptr<Fonts> _fonts;
  std::unique_ptr<AssetManager> _assetManager;
  bool _isInitialized = false, _applicationIsReady = false, _userRegistered = true,
       _displayListClicked = false;
};

// The clock of the game's layer, on which all that moves there moves.
FrameClock& frames();

}  // namespace ravelo
