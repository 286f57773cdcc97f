// What a picture costs where the processor draws it itself, as it does in tests: every pixel counts. On a
// phone the same pixels are heat and battery.
#include <benchmark/benchmark.h>

#include "Game.h"
#include "account/billing/DepositsList.h"
#include "base/Json.h"
#include "engine/core/GameFacade.h"
#include "platform/graphics/Bitmap.h"
#include "screens/shop/Shops.h"

namespace ravelo {
namespace {

// The same frame again and again. CPU is the time of all threads.
void picture(benchmark::State& state, bool isShopOpen) {
  Game game(true);
  GameFacade::initialize();
  DepositsList::saveDepositsList(
      Json::parse(Folder(SOURCE_DIR "/content/data").read("products.json").value_or("")));
  DepositsList::init();
  game.player->begin(12);
  game.player->waitForBoard();
  if (isShopOpen) Shops::showPacks();
  for (int turn = 0; turn < Device::FRAMES_PER_SECOND; ++turn)
    game.device->turn();
  for (auto _ : state)
    benchmark::DoNotOptimize(game.device->renderer().readPixels());
  state.counters["quads"] = game.frame().quads;
}
BENCHMARK_CAPTURE(picture, calmBoard, false)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(picture, coinShop, true)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();

}  // namespace
}  // namespace ravelo
