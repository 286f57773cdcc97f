#include <benchmark/benchmark.h>

#include "platform/assets/AssetManager.h"
#include "platform/assets/PixelCodec.h"
#include "platform/clips/Clip.h"
#include "platform/files/Files.h"
#include "platform/graphics/CountingRenderer.h"
#include "platform/loop/Worker.h"
#include "platform/particles/ParticleSystem.h"
#include "platform/time/FrameClock.h"

// What an effect costs: finding its pictures among thousands of names, and each frame of its life.

namespace ravelo {
namespace {

constexpr double FRAME = 1 / 30.0;

struct Stock {
  Stock() {
    const auto texture = std::make_shared<const Texture>(renderer.createTexture(Bitmap(64, 64)), 2);
    for (int i = 0; i < 5000; ++i)
      assets.addAsset("effect_" + std::to_string(1000 + i / 16) + "_" + std::to_string(10 + i % 16), texture);
  }

  CountingRenderer renderer;
  Notices notices;
  Worker worker{notices};
  Files files;
  AssetManager assets{renderer, worker, files};
};

void findFrames(benchmark::State& state) {
  const Stock stock;
  int i = 0;
  for (auto _ : state) {
    const auto frames = stock.assets.getTextures("effect_" + std::to_string(1000 + i++ % 300));
    if (frames.size() != 16) state.SkipWithError("frames are missing");
  }
}
BENCHMARK(findFrames);

void advance300Clips(benchmark::State& state) {
  const Stock stock;
  FrameClock clock;
  for (int i = 0; i < 300; ++i)
    clock.add(std::make_shared<Clip>(stock.assets.getTextures("effect_" + std::to_string(1000 + i)), 25));
  for (auto _ : state)
    clock.advanceTime(FRAME);
}
BENCHMARK(advance300Clips);

// 15 paint stars with two tails each.
void fly30Tails(benchmark::State& state) {
  Stock stock;
  FrameClock clock;
  std::string problem;
  const auto config = ParticleConfig::parse(
      "<particleEmitterConfig><maxParticles value='36'/><speed value='20'/></particleEmitterConfig>",
      problem);
  const auto pool = std::make_shared<ParticlePool>();
  std::vector<std::shared_ptr<ParticleSystem>> tails;
  for (int i = 0; i < 30; ++i) {
    tails.push_back(
        std::make_shared<ParticleSystem>(pool, config, stock.assets.getTexture("effect_1000_10")));
    clock.add(tails.back());
    tails.back()->start();
  }
  for (auto _ : state) {
    clock.advanceTime(FRAME);
    stock.renderer.beginFrame(1280, 720);
    for (const auto& tail : tails)
      tail->render(stock.renderer, stock.renderer.frameState());
    stock.renderer.endFrame();
  }
  state.counters["drawCalls"] = stock.renderer.statistics().drawCalls;
  state.counters["particles"] = stock.renderer.statistics().quads;
}
BENCHMARK(fly30Tails);

// Discs that fade at their rims, as most of the art does.
void unpackAtlas(benchmark::State& state) {
  constexpr int SIDE = 2048, CELL = 128;
  std::vector<std::uint32_t> pixels(SIDE * SIDE);
  for (int i = 0; i < SIDE * SIDE; ++i) {
    const int x = i % SIDE % CELL - CELL / 2, y = i / SIDE % CELL - CELL / 2;
    const int alpha = std::clamp((56 * 56 - x * x - y * y) / 2, 0, 255);
    const int light = alpha * (200 - x - y / 2) / 300;
    pixels[static_cast<std::size_t>(i)] =
        static_cast<std::uint32_t>(alpha << 24 | light << 16 | light << 8 | alpha / 2);
  }
  const auto packed = PixelCodec::pack(pixels);
  for (auto _ : state)
    if (!PixelCodec::unpack(packed, pixels)) state.SkipWithError("damaged");
  state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations()) * SIDE * SIDE * 4);
  state.counters["packedKB"] = static_cast<double>(packed.size()) / 1024;
}
BENCHMARK(unpackAtlas);

}  // namespace
}  // namespace ravelo
