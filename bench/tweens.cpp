#include <benchmark/benchmark.h>

#include <vector>

#include "platform/display/Quad.h"
#include "platform/time/FrameClock.h"

namespace ravelo {
namespace {

// A frame of a screen where everything moves: each tween leads a node along both axes and fades it.
// 5,000 of them are to take at most a millisecond.
void runningTweens(benchmark::State& state) {
  FrameClock clock;
  std::vector<std::shared_ptr<Quad>> nodes;
  for (int count = 0; count < state.range(0); ++count) {
    const auto& node = nodes.emplace_back(std::make_shared<Quad>(64, 64));
    clock.tween(*node, 0.3 + count % 7 * 0.1, Ease::IN_OUT)
        ->to(Property::X, 500)
        .to(Property::Y, 500)
        .to(Property::ALPHA, 0)
        .repeat(0, true);
  }
  for (auto _ : state)
    clock.advanceTime(1.0 / 30);
}
BENCHMARK(runningTweens)->Arg(500)->Arg(5000)->Unit(benchmark::kMicrosecond);

// The life of a short tween, as a cascade makes them by the hundred.
void tweenLives(benchmark::State& state) {
  FrameClock clock;
  const auto node = std::make_shared<Quad>(64, 64);
  int completed = 0;
  for (auto _ : state) {
    for (int count = 0; count < 300; ++count)
      clock.tween(*node, 0.03)->to(Property::X, count).onComplete([&] { ++completed; });
    clock.advanceTime(1.0 / 30);
  }
  state.SetItemsProcessed(completed);
}
BENCHMARK(tweenLives)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace ravelo
