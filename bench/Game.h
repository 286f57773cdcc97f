#pragma once

#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <memory>
#include <string>
#include <utility>

#include "account/player/KnownServer.h"
#include "engine/core/Run.h"
#include "engine/settings/Settings.h"
#include "engine/storage/DeviceSettingsManager.h"
#include "platform/assets/AssetManager.h"
#include "platform/graphics/Renderer.h"
#include "platform/graphics/Window.h"
#include "platform/loop/Device.h"
#include "screens/ScreenPlayer.h"

namespace ravelo {

// What a device of a benchmark is made of: a folder for what it keeps, and a window that nobody sees, if it
// wants one.
inline DeviceParts benchDevice(const std::filesystem::path& folder, bool hasWindow) {
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  setenv("SDL_AUDIODRIVER", "dummy", 1);
  DeviceParts parts;
  parts.files = Files::below(folder);
  parts.files.installed = Folder(BINARY_DIR);
  if (hasWindow) parts.window = Window::open({.title = "Ravelo", .width = 1280, .height = 720});
  return parts;
}

// A run with everything that was built, as it is when the player is ready. There is no server.
class Game {
 public:
  explicit Game(bool hasWindow) {
    const auto folder = std::filesystem::temp_directory_path() / "ravelo_bench";
    std::filesystem::remove_all(folder);
    auto parts = benchDevice(folder, hasWindow);
    parts.clock = std::make_unique<HandClock>();
    parts.identity = std::make_unique<SimulatorIdentity>();
    device = std::make_unique<Device>(std::move(parts));
    device->resize(1280, 720);
    run = std::make_unique<Run>(*device);
    // Or a box would tell that the device is full, or that there is no server, over all others.
    DeviceSettingsManager::init();
    KnownServer::open();
    Settings::OFFLINE_BEHAVIOUR() = true;
    Framework::initialize();
    for (int turn = 0; turn < 3; ++turn)
      device->turn();
    auto& assets = Framework::assetManager();
    for (const auto pack : {"app:/packs/ingame.pack", "app:/packs/dialogs.pack", "app:/packs/map.pack"})
      assets.enqueue(pack);
    assets.load({});
    while (assets.isLoading())
      device->turn();
    player = std::make_unique<ScreenPlayer>(*device);
  }

  // A frame of a level that is played again and again.
  void play(int level) {
    if (player->isOver()) {
      GameField::getInstance().hide();
      player->begin(level);
    }
    player->playOn();
  }
  Renderer::Statistics frame() const { return device->renderer().statistics(); }

  std::unique_ptr<Device> device;
  std::unique_ptr<Run> run;
  std::unique_ptr<ScreenPlayer> player;
};

// Of the processor's time, so that other programs don't count.
inline double threadMilliseconds() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

}  // namespace ravelo
