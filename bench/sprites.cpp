// A crowded screen: how long the display tree takes to draw, up to the first call to the graphics driver.

#include <benchmark/benchmark.h>

#include <cmath>
#include <memory>
#include <vector>

#include "platform/display/Container.h"
#include "platform/display/Image.h"
#include "platform/display/Layer.h"
#include "platform/graphics/CountingRenderer.h"

namespace ravelo {
namespace {

constexpr int SPRITES = 3000;

// Sprites that all move in every frame, taken in turn from two atlases, every third one tinted or greyed.
class Crowd {
 public:
  explicit Crowd(Renderer& renderer) : _renderer(renderer) {
    _layer.fit({0, 0, 1280, 720}, 1280, 720);
    const std::shared_ptr<TextureSource> atlases[] = {renderer.createTexture(Bitmap(1024, 1024)),
                                                      renderer.createTexture(Bitmap(1024, 1024))};
    for (int i = 0; i < SPRITES; ++i) {
      const Rectangle region{double(i % 16 * 64), double(i / 16 % 16 * 64), 64, 64};
      const auto sprite = _layer.stage().addChild(
          std::make_shared<Image>(std::make_shared<Texture>(atlases[i % 2], region, 2)));
      sprite->alignPivot();
      if (i % 6 == 0) sprite->setColor(0xFF8040);
      if (i % 6 == 3) sprite->setSaturation(-1);
      _sprites.push_back(sprite);
    }
  }

  void move() {
    ++_frame;
    for (int i = 0; i < SPRITES; ++i) {
      Image& sprite = *_sprites[std::size_t(i)];
      sprite.setX(640 + 600 * std::sin(i * 0.7 + _frame * 0.01));
      sprite.setY(360 + 320 * std::cos(i * 1.3 + _frame * 0.02));
      sprite.setRotation(i + _frame * 0.05);
    }
  }
  void draw() {
    _renderer.beginFrame(1280, 720);
    _layer.draw(_renderer);
    _renderer.endFrame();
  }

 private:
  Renderer& _renderer;
  Layer _layer;
  std::vector<std::shared_ptr<Image>> _sprites;
  int _frame = 0;
};

void movingSprites(benchmark::State& state) {
  CountingRenderer renderer;
  Crowd crowd(renderer);
  for (auto _ : state) {
    crowd.move();
    crowd.draw();
  }
  state.counters["drawCalls"] = renderer.statistics().drawCalls;
  state.counters["quads"] = renderer.statistics().quads;
}
BENCHMARK(movingSprites)->Unit(benchmark::kMillisecond);

// A board at a level's start: made, shown and thrown away again.
void makingNodes(benchmark::State& state) {
  CountingRenderer renderer;
  Layer layer;
  const auto texture = std::make_shared<Texture>(renderer.createTexture(Bitmap(128, 128)), 2);
  for (auto _ : state) {
    const auto board = layer.stage().addChild(std::make_shared<Container>());
    for (int i = 0; i < 250; ++i)
      board->addChild(std::make_shared<Container>())->addChild(std::make_shared<Image>(texture));
    board->removeFromParent(true);
    layer.freeRemoved();
  }
}
BENCHMARK(makingNodes)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace ravelo
