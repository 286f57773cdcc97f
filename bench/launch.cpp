// From the launch of the game to its first level, with the server of this machine. Wanted: less than a
// second, though some 0.4 of it pass between an answer and the next look at the queue of requests.
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <filesystem>
#include <memory>
#include <string>
#include <utility>

#include "app/StartUp.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "platform/graphics/Window.h"
#include "platform/loop/Device.h"
#include "server/GameClient.h"

namespace ravelo {
namespace {

void launch(benchmark::State& state) {
  const auto folder = std::filesystem::temp_directory_path() / "ravelo_bench_launch";
  std::filesystem::remove_all(folder);
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  setenv("SDL_AUDIODRIVER", "dummy", 1);
  const ServerProgram server{SHIPPED_CONTENT};
  const auto address = server.address();
  for (auto _ : state) {
    DeviceParts parts;
    parts.files = Files::below(folder);
    parts.files.installed = Folder(BINARY_DIR);
    parts.window = Window::open({});
    Device device(std::move(parts));
    const Run run(device);
    StartUp start(address);
    start.begin();
    const auto end = start.listener([&device](const Event&) { device.exit(); });
    Framework::addEventListener(FwEventType::APP_LOAD_AND_READY, end);
    device.run();
  }
}
BENCHMARK(launch)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace ravelo
