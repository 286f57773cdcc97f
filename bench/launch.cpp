// What a player waits for between two screens, with the server of this machine. There is no display, so only
// the shadows of panels are drawn. The first one also starts the driver, which a window does anyway.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <functional>
#include <string>
#include <thread>
#include <utility>

#include "Game.h"
#include "app/StartUp.h"
#include "engine/core/GameFacade.h"
#include "engine/events/GameState.h"
#include "screens/Lobby.h"
#include "screens/map/MapContainer.h"
#include "server/GameClient.h"
#include "ui/dialogs/ScreenLoader.h"

namespace ravelo {
namespace {

// The whole program from its launch on. It finds what an earlier one has left in the folder.
class Launch {
 public:
  Launch(const std::filesystem::path& folder, const std::string& server)
      : _device(benchDevice(folder, true)), _run(_device), _start(server) {
    _start.begin();
    runUntil(Framework::applicationIsReady);
  }

  void runUntil(const std::function<bool()>& isSo) {
    using Clock = std::chrono::steady_clock;
    constexpr auto FRAME = std::chrono::microseconds(1'000'000 / Device::FRAMES_PER_SECOND);
    for (auto next = Clock::now(); !isSo(); std::this_thread::sleep_until(next)) {
      _device.turn();
      next = std::max(next + FRAME, Clock::now());
    }
  }
  static bool isOnMap() {
    return MapContainer::getInstance().getRoadPoint(Framework::user().Level()) != nullptr;
  }

 private:
  Device _device;
  const Run _run;
  StartUp _start;
};

std::filesystem::path emptyFolder() {
  const auto folder = std::filesystem::temp_directory_path() / "ravelo_bench_launch";
  std::filesystem::remove_all(folder);
  return folder;
}

// Somebody new. Wanted: less than a second, though some 0.4 of it pass between an answer and the next look at
// the queue of requests.
void firstLevel(benchmark::State& state) {
  const ServerProgram server{SHIPPED_CONTENT};
  for (auto _ : state) {
    const Launch game(emptyFolder(), server.address());
    if (!GameModelConfig::isLoaded()) state.SkipWithError("there is no level");
  }
}
BENCHMARK(firstLevel)->UseRealTime()->Unit(benchmark::kMillisecond)->Iterations(5);

// Somebody who comes back. Wanted: less than 1.5 seconds.
void map(benchmark::State& state) {
  const ServerProgram server{SHIPPED_CONTENT};
  const auto folder = emptyFolder();
  { const Launch first(folder, server.address()); }
  server.edit("UPDATE players SET level = 12");
  { Launch(folder, server.address()).runUntil(Launch::isOnMap); }
  for (auto _ : state)
    Launch(folder, server.address()).runUntil(Launch::isOnMap);
}
BENCHMARK(map)->UseRealTime()->Unit(benchmark::kMillisecond)->Iterations(5);

// From the map into a level and back, until the curtain has risen. It takes two and a half seconds by itself.
void travel(benchmark::State& state) {
  const ServerProgram server{SHIPPED_CONTENT};
  const auto folder = emptyFolder();
  { const Launch first(folder, server.address()); }
  server.edit("UPDATE players SET level = 12");
  Launch game(folder, server.address());
  const bool isToLevel = state.range(0);
  const auto toLevel = [&game] {
    Framework::user().setLastLevel(12);
    Lobby::getInstance().hideLobby();
    game.runUntil([] { return GameModelConfig::isLoaded() && ScreenLoader::timeToRise() == 0; });
  };
  const auto toMap = [&game] {
    Lobby::getInstance().showWithLoader();
    game.runUntil([] { return Launch::isOnMap() && ScreenLoader::timeToRise() == 0; });
  };
  game.runUntil(Launch::isOnMap);
  if (!isToLevel) toLevel();
  for (auto _ : state) {
    isToLevel ? toLevel() : toMap();
    state.PauseTiming();
    isToLevel ? toMap() : toLevel();
    state.ResumeTiming();
  }
}
BENCHMARK(travel)
    ->ArgName("toLevel")
    ->Arg(1)
    ->Arg(0)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond)
    ->Iterations(3);

}  // namespace
}  // namespace ravelo
