#include "platform/loop/Surroundings.h"

#include <algorithm>
#include <cmath>

#include "platform/graphics/Renderer.h"

namespace ravelo {
namespace {

constexpr double COPY = 48;     // pixels of the scene's longer side in the small copy
constexpr int SAMPLES = 48;     // of each colour
constexpr float SHADE = 0.45F;  // at the window's edge

struct Look {
  int along, deep;             // colours of a side, between which they flow into each other
  double depth;                // of the scene, which goes on beyond its edge
  double blurAlong, blurDeep;  // how far the pixels of a colour lie apart, of the scene's longer side
  double narrowest;            // picture that counts, of the scene's width
};
// High bars above and below show no more than the light of the background: only that is so wide, and what
// darkens all of it.
constexpr Look LIGHT{4, 4, 0.08, 0.4, 0.03, 0.8};
constexpr Look GROUND{48, 16, 0.25, 0.07, 0.07, 0};  // beside the scene one guesses what there is

Rectangle turned(const Rectangle& upright, bool isUpright) {
  return isUpright ? upright : Rectangle{upright.y, upright.x, upright.height, upright.width};
}

}  // namespace

void Surroundings::draw(Renderer& renderer, const Rectangle& scene, int width, int height,
                        const std::function<void()>& drawScene) {
  drawScene();
  const bool isUpright = scene.y >= 1;
  const Look& look = isUpright ? LIGHT : GROUND;
  if (!isUpright && scene.x < 1) {
    _window = _colors = nullptr;
    return;
  }
  // So small that neighbours are means of nearly the same pixels.
  const double smaller = std::max(scene.width, scene.height) / COPY;
  const int across = std::max(static_cast<int>(width / smaller), 1);
  const int down = std::max(static_cast<int>(height / smaller), 1);
  if (!_window || _window->width() != across || _window->height() != down) {
    _window = renderer.createTarget(across, down);
    _colors =
        renderer.createTarget(isUpright ? look.along : 2 * look.deep, isUpright ? 2 * look.deep : look.along);
  }
  renderer.copyFrame(_window, {0, 0, static_cast<double>(width), static_cast<double>(height)},
                     look.narrowest * scene.width);
  takeColors(renderer, scene, isUpright);

  // Each side is mirrored at the scene's edge.
  const Texture colors(_colors);
  const Rectangle upright = turned(scene, isUpright);
  const double first = std::ceil(upright.y), last = std::floor(upright.bottom());
  const Rectangle bars[] = {{0, 0, upright.width, first},
                            {0, last, upright.width, (isUpright ? height : width) - last}};
  for (int side = 0; side < 2; ++side) {
    const double mirror = 2 * bars[side].center().y;
    DrawState state = renderer.frameState();
    state.matrix = isUpright ? Matrix::translation(0, mirror) * Matrix::scaling(1, -1)
                             : Matrix::translation(mirror, 0) * Matrix::scaling(-1, 1);
    const Rectangle part{0.5, side * look.deep + 0.5, look.along - 1.0, look.deep - 1.0};
    renderer.drawPart(colors, turned(part, isUpright), turned(bars[side], isUpright), state);
  }
  if (!isUpright) return;
  DrawState shade = renderer.frameState(), none = shade;
  shade.tint = none.tint = 0x000000;
  shade.alpha = SHADE;
  none.alpha = 0;
  renderer.drawGradient(bars[0], shade, none);
  renderer.drawGradient(bars[1], none, shade);
}

// Each is the mean of many pixels, so that nothing small shows, or flickers when it moves.
void Surroundings::takeColors(Renderer& renderer, const Rectangle& scene, bool isUpright) {
  const double x = _window->width() / renderer.frameState().clip.width;
  const double y = _window->height() / renderer.frameState().clip.height;
  const Rectangle region{scene.x * x, scene.y * y, scene.width * x, scene.height * y};
  const Texture picture(_window, region.grown(-1), 1);  // without what may be black at its edges
  const Rectangle all = turned(picture.ink(), isUpright);
  const Look& look = isUpright ? LIGHT : GROUND;
  const double depth = all.height * look.depth, longer = std::max(all.width, all.height);
  DrawState state = renderer.beginTarget(_colors);
  const Rectangle clip = state.clip;
  for (int side = 0; side < 2; ++side) {
    const Rectangle place =
        turned({0, double(side * look.deep), double(look.along), double(look.deep)}, isUpright);
    state.clip = clip.intersection(place);
    for (int sample = 0; sample < SAMPLES; ++sample) {
      // They lie evenly in a spiral round each place.
      const double distance = longer * std::sqrt(static_cast<double>(sample) / SAMPLES), angle = 2.4 * sample;
      const Rectangle from{look.blurAlong * distance * std::cos(angle),
                           (side == 0 ? 0 : all.height - depth) + look.blurDeep * distance * std::sin(angle),
                           all.width, depth};
      state.alpha = 1.0F / static_cast<float>(sample + 1);
      renderer.drawPart(picture, turned(from, isUpright), place, state);
    }
  }
  renderer.endTarget();
}

}  // namespace ravelo
