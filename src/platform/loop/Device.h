#pragma once

#include <cstdint>
#include <exception>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/EventDispatcher.h"
#include "platform/files/CredentialStore.h"
#include "platform/files/Disk.h"
#include "platform/files/Files.h"
#include "platform/http/HttpClient.h"
#include "platform/input/Keyboard.h"
#include "platform/input/Pointer.h"
#include "platform/loop/Notices.h"
#include "platform/loop/SceneFit.h"
#include "platform/loop/Surroundings.h"
#include "platform/loop/Worker.h"
#include "platform/native/DeviceIdentity.h"
#include "platform/native/NetworkExtension.h"
#include "platform/native/Page.h"
#include "platform/native/SystemReminders.h"
#include "platform/sound/SoundPlayer.h"
#include "platform/time/Clock.h"
#include "platform/time/NextFrame.h"
#include "platform/time/Timers.h"

namespace ravelo {

class Layer;
class Renderer;
class SystemInput;
class TouchRouter;
class Window;

// What a device is made of. It makes a missing clock, credentials and identity itself; without a window
// nothing is shown.
struct DeviceParts {
  Files files;
  std::unique_ptr<Clock> clock;
  std::unique_ptr<Window> window;
  std::unique_ptr<CredentialStore> credentials;
  std::unique_ptr<DeviceIdentity> identity;
  std::unique_ptr<Page> page = {};                  // around a game on the web
  std::unique_ptr<SystemReminders> reminders = {};  // phones have them
  std::unique_ptr<NetworkExtension> network = {};   // only phones have one
  HttpLimits http = {};
  std::vector<std::string> arguments;  // of the program
  int turnsPerPicture = 1;             // more for tests that play for long and look seldom
};

// Data of Device::EXITING: Value::native<ExitNotice>.
struct ExitNotice {
  bool isPrevented = false;
};

// The device that one run of the game stands on: a phone, a desktop, or nothing but a clock moved by hand.
//
// One turn is one frame of the game, always in this order:
//   1. input, changes of the window, and news from the system
//   2. timers that are due
//   3. what HTTP, sounds and workers have finished
//   4. next-frame calls
//   5. the running layers, the game's first: frame events of their nodes, then their frame clock
//   6. what was thrown away is freed, then both layers are drawn
// What a callback throws is reported once, and the turn goes on.
class Device : public EventDispatcher {
 public:
  // Raised in step 1.
  static constexpr std::string_view RESIZE = "resize";           // the scene already fits the new size
  static constexpr std::string_view FULL_SCREEN = "fullScreen";  // on or off, whoever has done it
  static constexpr std::string_view ACTIVATE = "activate";       // the player is back
  static constexpr std::string_view DEACTIVATE = "deactivate";   // the player looks at something else
  static constexpr std::string_view INVOKE = "invoke";    // data: list of arguments; in the first turn, too
  static constexpr std::string_view EXITING = "exiting";  // a listener can prevent it
  // Raised in step 3, once the game layer has its root.
  static constexpr std::string_view GAME_LAYER_READY = "gameLayerReady";

  static constexpr int FRAMES_PER_SECOND = 30;

  // A real device: window, graphics, sound and network. Throws std::runtime_error without a display.
  static std::unique_ptr<Device> open(const std::string& gameName, std::vector<std::string> arguments = {});
  // No window, no sound, files below that folder, and a HandClock: each turn moves it by one frame.
  static std::unique_ptr<Device> headless(const std::filesystem::path& folder,
                                          std::unique_ptr<Page> page = {},
                                          std::unique_ptr<NetworkExtension> network = {});
  explicit Device(DeviceParts parts);
  ~Device();

  // Clocks and calls.
  const Clock& clock() const { return *_clock; }
  HandClock* handClock() { return _handClock; }  // none on a real device
  Timers& timers() { return _timers; }
  NextFrame& nextFrame() { return _nextFrame; }
  Notices& notices() { return _notices; }
  Worker& worker() { return _worker; }

  // Services.
  SoundPlayer& sound() { return *_sound; }
  HttpClient& http() { return *_http; }
  Files& files() { return _files; }
  Disk& disk() { return _disk; }  // writes them while the game goes on
  CredentialStore& credentials() { return *_credentials; }
  DeviceIdentity& identity() { return *_identity; }
  Page* page() { return _page.get(); }                       // none but on the web
  SystemReminders* reminders() { return _reminders.get(); }  // none but on phones
  NetworkExtension* network() { return _network.get(); }     // none where nobody can log in
  Keyboard& keyboard() { return _keyboard; }
  Pointer& pointer() { return _pointer; }
  TouchRouter& touches() { return *_touches; }

  // The picture. The top layer is there from the start, counts in pixels of the window and lies above the
  // game layer, which start-up creates and which counts in units of the scene.
  Renderer& renderer();
  Window* window() { return _window.get(); }  // none without a display
  int width() const { return _width; }        // in pixels; 0 until the system has told
  int height() const { return _height; }
  bool isFullScreen() const { return _isFullScreen; }
  void setFullScreen(bool fullScreen);
  Layer& topLayer() { return *_topLayer; }
  Layer* gameLayer() { return _gameLayer.get(); }  // none before createGameLayer
  // It does not run yet: whoever hears GAME_LAYER_READY starts it.
  Layer& createGameLayer();
  // A layer that does not run keeps its last picture; nothing moves on it and nothing can be touched.
  bool isGameLayerRunning() const;
  void setGameLayerRunning(bool running);
  const SceneFit& sceneFit() const { return _sceneFit; }
  void setSceneLimits(const SceneLimits& limits);

  // The run.
  bool isActive() const { return _isActive; }
  void callWhenActive(std::function<void()> callback);  // at the next turn while the player is here
  // Raises EXITING; the run ends after this turn unless a listener prevents it.
  void exit();
  bool isOver() const { return _isOver; }
  void turn();
  // Turns at the fixed rate until the run is over.
  void run();

  // Gets what escaped from callbacks. Without a handler it goes to the standard error stream.
  void setUncaughtHandler(Guard::Report handler) { _onUncaught = std::move(handler); }

  // From the system, or from a test.
  void resize(int width, int height);
  void setActive(bool active);
  void invoke(const std::vector<std::string>& arguments);

 private:
  void raise(std::string_view type, const Value& data = {});
  void report(const std::exception_ptr& error) const;
  void fitLayers();
  void takeInput(double seconds);
  double measureFrame();
  void draw();

  std::unique_ptr<Clock> _clock;
  HandClock* _handClock;
  Files _files;
  std::unique_ptr<CredentialStore> _credentials;
  std::unique_ptr<DeviceIdentity> _identity;
  std::unique_ptr<Page> _page;
  std::unique_ptr<SystemReminders> _reminders;
  std::unique_ptr<NetworkExtension> _network;
  std::unique_ptr<Window> _window;
  std::unique_ptr<Renderer> _countingRenderer;  // in place of a window's

  Guard::Report _onUncaught;
  Guard _guard;
  Notices _notices;
  Timers _timers;
  NextFrame _nextFrame;
  Keyboard _keyboard;
  Pointer _pointer;
  std::unique_ptr<Layer> _topLayer, _gameLayer;
  std::unique_ptr<TouchRouter> _touches;
  std::unique_ptr<SystemInput> _systemInput;
  std::unique_ptr<SoundPlayer> _sound;
  std::unique_ptr<HttpClient> _http;
  Worker _worker;
  Disk _disk{_worker};

  std::vector<std::string> _arguments;
  const int _turnsPerPicture;
  std::vector<std::function<void()>> _whenActive;
  SceneLimits _sceneLimits;
  SceneFit _sceneFit;
  Surroundings _surroundings;
  int _width = 0, _height = 0;
  bool _isFullScreen = false;
  bool _isActive = true;
  bool _isOver = false;
  std::int64_t _turns = 0;
  std::int64_t _lastFrame = 0;  // microseconds of the clock
};

}  // namespace ravelo
