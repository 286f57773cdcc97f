#include "platform/loop/Device.h"

#include <SDL.h>

#include <cstdio>
#include <stdexcept>
#include <thread>
#include <utility>

#include "base/Text.h"
#include "platform/display/Layer.h"
#include "platform/display/TouchRouter.h"
#include "platform/graphics/CountingRenderer.h"
#include "platform/graphics/Window.h"
#include "platform/http/CurlClient.h"
#include "platform/loop/SystemInput.h"
#include "platform/sound/MixerPlayer.h"
#include "platform/sound/SilentPlayer.h"

namespace ravelo {

namespace {

constexpr std::int64_t SECOND = 1'000'000;  // microseconds, as the clock counts

// Whoever takes longer for one turn has been asleep, and sleep does not count for the picture.
constexpr std::int64_t LONGEST_FRAME = SECOND;

std::int64_t frameTime(std::int64_t frame) {
  return frame * SECOND / Device::FRAMES_PER_SECOND;
}

// When a frame of a clock that is moved by hand begins: up to two milliseconds late, as those of real ones.
std::int64_t wakeTime(std::int64_t frame) {
  return frameTime(frame) + frame * 1237 % 2000;
}

// Whoever plays with a server of his own ("run" starts it) has one beside that server's players, too.
std::vector<Folder> foldersForCopies(const Files& files, const std::string& gameName) {
  std::vector<Folder> folders{files.storage};
  if (const auto server = files.documents.folder(Text::toLower(gameName) + "_server"); server.exists(""))
    folders.push_back(server);
  return folders;
}

}  // namespace

std::unique_ptr<Device> Device::open(const std::string& gameName, std::vector<std::string> arguments) {
  SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");
  SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH,
              "1");  // the click that brings the window to the front counts
  std::string problem;
  auto window = Window::open({.title = gameName}, &problem);
  if (!window) throw std::runtime_error("No display: " + problem);

  DeviceParts parts;
  parts.files = Files::ofDevice(gameName);
  parts.identity = std::make_unique<DrawnIdentity>(parts.files.documents.folder(gameName + "/documents"),
                                                   foldersForCopies(parts.files, gameName));
  parts.window = std::move(window);
  parts.arguments = std::move(arguments);
  return std::make_unique<Device>(std::move(parts));
}

std::unique_ptr<Device> Device::headless(const std::filesystem::path& folder, std::unique_ptr<Page> page,
                                         std::unique_ptr<NetworkExtension> network) {
  DeviceParts parts;
  parts.files = Files::below(folder);
  parts.clock = std::make_unique<HandClock>();
  parts.identity = std::make_unique<SimulatorIdentity>();
  parts.page = std::move(page);
  parts.network = std::move(network);
  return std::make_unique<Device>(std::move(parts));
}

Device::Device(DeviceParts parts)
    : _clock(parts.clock ? std::move(parts.clock) : std::make_unique<DeviceClock>()),
      _handClock(dynamic_cast<HandClock*>(_clock.get())),
      _files(std::move(parts.files)),
      _credentials(parts.credentials ? std::move(parts.credentials)
                                     : std::make_unique<MemoryCredentialStore>()),
      _identity(parts.identity
                    ? std::move(parts.identity)
                    : std::make_unique<DrawnIdentity>(_files.storage, std::vector{_files.documents})),
      _page(std::move(parts.page)),
      _reminders(std::move(parts.reminders)),
      _network(std::move(parts.network)),
      _window(std::move(parts.window)),
      _guard([this](const std::exception_ptr& error) { report(error); }),
      _timers(*_clock),
      _topLayer(std::make_unique<Layer>()),
      _touches(std::make_unique<TouchRouter>()),
      _http(std::make_unique<CurlClient>(_notices, parts.http)),
      _worker(_notices),
      _arguments(std::move(parts.arguments)),
      _turnsPerPicture(parts.turnsPerPicture),
      _lastFrame(_clock->microseconds()) {
  _notices.setGuard(_guard);
  _timers.setGuard(_guard);
  _nextFrame.setGuard(_guard);
  _touches->setGuard(_guard);
  _keyboard.setGuard(_guard);
  _topLayer->setGuard(_guard);
  _topLayer->setKeyboard(_keyboard);
  _touches->setLayers({_topLayer.get()});

  if (_window) {
    _systemInput = std::make_unique<SystemInput>(*this);
    if (!_handClock) _sound = MixerPlayer::open(_notices);  // which plays in real time
    resize(_window->width(), _window->height());
  } else {
    _countingRenderer = std::make_unique<CountingRenderer>();
  }
  if (!_sound) _sound = std::make_unique<SilentPlayer>(*_clock, _notices);
}

Device::~Device() = default;

Renderer& Device::renderer() {
  return _window ? _window->renderer() : *_countingRenderer;
}

Layer& Device::createGameLayer() {
  if (_gameLayer) return *_gameLayer;
  _gameLayer = std::make_unique<Layer>();
  _gameLayer->setGuard(_guard);
  _gameLayer->setKeyboard(_keyboard);
  _gameLayer->stop();
  _touches->setLayers({_topLayer.get(), _gameLayer.get()});
  _touches->shield().activate(_topLayer->stage());
  fitLayers();
  _notices.post([this] { dispatchEventWith(GAME_LAYER_READY); });
  return *_gameLayer;
}

bool Device::isGameLayerRunning() const {
  return _gameLayer && _gameLayer->isRunning();
}

void Device::setGameLayerRunning(bool running) {
  if (_gameLayer) running ? _gameLayer->start() : _gameLayer->stop();
}

void Device::setSceneLimits(const SceneLimits& limits) {
  if (limits == _sceneLimits) return;
  _sceneLimits = limits;
  fitLayers();
}

void Device::fitLayers() {
  _sceneFit = SceneFit::of(_width, _height, _sceneLimits);
  const Rectangle window{0, 0, static_cast<double>(_width), static_cast<double>(_height)};
  _topLayer->fit(window, window.width, window.height);
  if (_gameLayer) _gameLayer->fit(_sceneFit.viewport, _sceneFit.width, _sceneFit.height);
}

void Device::raise(std::string_view type, const Value& data) {
  _guard.run([&] { dispatchEventWith(type, data); });
}

void Device::report(const std::exception_ptr& error) const {
  try {
    if (_onUncaught) return _onUncaught(error);
    std::rethrow_exception(error);
  } catch (const std::exception& exception) {
    std::fprintf(stderr, "Uncaught: %s\n", exception.what());
  } catch (...) {
    std::fprintf(stderr, "Uncaught: something that is no exception\n");
  }
}

void Device::resize(int width, int height) {
  if (width == _width && height == _height) return;
  _width = width;
  _height = height;
  fitLayers();
  raise(RESIZE);
}

void Device::setFullScreen(bool fullScreen) {
  if (_window && _window->isFullScreen() != fullScreen) {
    _window->setFullScreen(fullScreen);
    fullScreen = _window->isFullScreen();
  }
  if (fullScreen == std::exchange(_isFullScreen, fullScreen)) return;
  raise(FULL_SCREEN);
}

void Device::setActive(bool active) {
  if (active == _isActive) return;
  _isActive = active;
  if (!active) _touches->push({.kind = PointerInput::Kind::CANCEL, .position = {}});
  raise(active ? ACTIVATE : DEACTIVATE);
}

void Device::invoke(const std::vector<std::string>& arguments) {
  auto list = Value::list();
  for (const std::string& argument : arguments)
    list.push(argument);
  raise(INVOKE, list);
}

void Device::exit() {
  const auto notice = std::make_shared<ExitNotice>();
  raise(EXITING, Value::native(notice));
  _isOver = !notice->isPrevented;
}

void Device::callWhenActive(std::function<void()> callback) {
  _whenActive.push_back(std::move(callback));
}

void Device::takeInput(double seconds) {
  if (_turns == 0) invoke(_arguments);
  if (_systemInput) _systemInput->poll();
  _touches->deliver(seconds);
  if (_window) _pointer.update(_touches->wantsHandCursor());
  if (!_isActive) return;
  for (const auto& callback : std::exchange(_whenActive, {}))
    _guard.run(callback);
}

double Device::measureFrame() {
  const std::int64_t now = _clock->microseconds();
  const std::int64_t passed = now - std::exchange(_lastFrame, now);
  return static_cast<double>(passed <= LONGEST_FRAME ? passed : frameTime(1)) / SECOND;
}

void Device::turn() {
  if (_handClock) _handClock->advanceMicroseconds(wakeTime(_turns + 1) - wakeTime(_turns));
  const double seconds = measureFrame();
  takeInput(seconds);
  ++_turns;

  _timers.run();

  _sound->update();
  if (_handClock) _notices.waitForErrands();
  _notices.deliver();

  _nextFrame.run();

  for (Layer* layer : {_gameLayer.get(), _topLayer.get()}) {
    if (!layer || !layer->isRunning()) continue;
    layer->enterFrame(seconds);
    layer->clock().advanceTime(seconds);
  }

  draw();
}

void Device::draw() {
  for (Layer* layer : {_gameLayer.get(), _topLayer.get()})
    if (layer) layer->freeRemoved();
  if (_width <= 0 || _height <= 0 || _turns % _turnsPerPicture != 0) return;
  if (_window && SDL_GetWindowFlags(_window->handle()) & SDL_WINDOW_MINIMIZED) return;

  _window ? _window->beginFrame() : _countingRenderer->beginFrame(_width, _height);
  const auto drawLayer = [this](Layer& layer) { _guard.run([&] { layer.draw(renderer()); }); };
  if (_gameLayer)
    _surroundings.draw(renderer(), _sceneFit.viewport, _width, _height, [&] { drawLayer(*_gameLayer); });
  drawLayer(*_topLayer);
  _window ? _window->endFrame() : _countingRenderer->endFrame();
}

void Device::run() {
  using namespace std::chrono;
  constexpr auto FRAME = duration_cast<steady_clock::duration>(seconds(1)) / FRAMES_PER_SECOND;
  auto next = steady_clock::now();
  while (!_isOver) {
    turn();
    next += FRAME;
    if (const auto now = steady_clock::now(); next < now) next = now;  // late: no rush to catch up
    std::this_thread::sleep_until(next);
  }
}

}  // namespace ravelo
