#include "platform/loop/Surroundings.h"

#include <cmath>

#include "platform/graphics/Renderer.h"

namespace ravelo {
namespace {

constexpr int COLORS = 24;      // along an edge; between them they flow into each other
constexpr int SAMPLES = 16;     // of each
constexpr double INSET = 3;     // pixels from the scene's edge to where its colours are taken
constexpr float SHADE = 0.45F;  // at the window's edge

Rectangle turned(const Rectangle& upright, bool isUpright) {
  return isUpright ? upright : Rectangle{upright.y, upright.x, upright.height, upright.width};
}

}  // namespace

void Surroundings::draw(Renderer& renderer, const Rectangle& scene, int width, int height,
                        const std::function<void()>& drawScene) {
  const bool isUpright = scene.y >= 1;
  if (!isUpright && scene.x < 1) {
    _window = _colors = nullptr;
    return drawScene();
  }
  if (!_window || _window->width() != width || _window->height() != height) {
    _window = renderer.createTarget(width, height);
    _colors = renderer.createTarget(isUpright ? COLORS : 2, isUpright ? 2 : COLORS);
  }

  const Rectangle window{0, 0, static_cast<double>(width), static_cast<double>(height)};
  DrawState black = renderer.beginTarget(_window);
  black.tint = 0x000000;
  renderer.drawRectangle(window, black);
  drawScene();
  renderer.endTarget();
  takeColors(renderer, scene, isUpright);

  const DrawState state = renderer.frameState();
  renderer.drawTexture(Texture(_window), window, state);
  const Texture colors(_colors);
  const Rectangle upright = turned(scene, isUpright);
  const double across = isUpright ? width : height;
  const double first = std::round(upright.y), last = std::round(upright.bottom());
  const Rectangle bars[] = {{0, 0, across, first}, {0, last, across, (isUpright ? height : width) - last}};
  for (int side = 0; side < 2; ++side) {
    const Rectangle line{0.5, side + 0.49, COLORS - 1, 0.02};
    renderer.drawPart(colors, turned(line, isUpright), turned(bars[side], isUpright), state);
  }
  if (!isUpright) return;
  DrawState shade = state, none = state;
  shade.tint = none.tint = 0x000000;
  shade.alpha = SHADE;
  none.alpha = 0;
  renderer.drawGradient(bars[0], shade, none);
  renderer.drawGradient(bars[1], none, shade);
}

// Each is the mean of many pixels, so that nothing small at the edge shows, or flickers when it moves.
void Surroundings::takeColors(Renderer& renderer, const Rectangle& scene, bool isUpright) {
  const Texture picture(_window);
  const Rectangle upright = turned(scene, isUpright);
  const double cell = upright.width / COLORS;
  DrawState state = renderer.beginTarget(_colors);
  for (int side = 0; side < 2; ++side) {
    const double line = side == 0 ? upright.y + INSET : upright.bottom() - INSET - 1;
    for (int sample = 0; sample < SAMPLES; ++sample) {
      state.alpha = 1.0F / static_cast<float>(sample + 1);
      const Rectangle from{upright.x + cell * sample / SAMPLES, line, upright.width - cell, 1};
      renderer.drawPart(picture, turned(from, isUpright),
                        turned({0, static_cast<double>(side), COLORS, 1}, isUpright), state);
    }
  }
  renderer.endTarget();
}

}  // namespace ravelo
