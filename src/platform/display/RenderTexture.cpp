#include "platform/display/RenderTexture.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace ravelo {

RenderTexture::RenderTexture(Renderer& renderer, double width, double height, double density)
    : _renderer(renderer), _width(width), _height(height) {
  const auto pixels = [&](double size) {
    return std::clamp(static_cast<int>(std::ceil(size * density)), 1, Bitmap::MAX_SIDE);
  };
  _texture = std::make_shared<Texture>(renderer.createTarget(pixels(width), pixels(height)), density);
}

template <class Function>
void RenderTexture::paint(Function function) {
  if (!_texture) return;
  DrawState state = _renderer.beginTarget(_texture->sharedSource());
  const struct Painting {  // ends with an error, too, or the next frame would be drawn in here
    Renderer& renderer;
    ~Painting() { renderer.endTarget(); }
  } painting{_renderer};
  state.matrix = Matrix::scaling(_texture->scaleFactor(), _texture->scaleFactor());
  function(state);
}

void RenderTexture::fill(Color color, double alpha) {
  paint([&](DrawState& state) {
    state.tint = color;
    state.alpha = static_cast<float>(alpha);
    _renderer.drawRectangle(ownBounds(), state);
  });
}

void RenderTexture::eraseRectangle(const Rectangle& rectangle) {
  paint([&](DrawState& state) {
    state.blend = BlendMode::ERASE;
    _renderer.drawRectangle(rectangle, state);
  });
}

// Slices from the centre, and around them a seam that fades out over a pixel.
void RenderTexture::eraseCircle(Point center, double radius) {
  paint([&](DrawState& state) {
    state.blend = BlendMode::ERASE;
    constexpr int SLICES = 64;
    const double halfPixel = 0.5 / _texture->scaleFactor();
    Vertex* vertex = _renderer.addQuads(nullptr, 2 * SLICES, state);
    const auto put = [&](int slice, double distance) {
      const double angle = 2 * std::numbers::pi * slice / SLICES;
      const Point pixel = state.matrix * (center + Point{std::cos(angle), std::sin(angle)} * distance);
      vertex->x = static_cast<float>(pixel.x);
      vertex->y = static_cast<float>(pixel.y);
      if (distance > radius) vertex->tint = {};
      ++vertex;
    };
    for (int slice = 0; slice < SLICES; ++slice) {
      put(slice, 0);
      put(slice, radius - halfPixel);
      put(slice + 1, radius - halfPixel);
      put(slice + 1, 0);
      put(slice, radius - halfPixel);
      put(slice, radius + halfPixel);
      put(slice + 1, radius + halfPixel);
      put(slice + 1, radius - halfPixel);
    }
  });
}

void RenderTexture::stamp(Node& node) {
  paint([&](DrawState& state) { node.render(_renderer, state); });
}

void RenderTexture::draw(Renderer& renderer, const DrawState& state) {
  if (_texture) renderer.drawTexture(*_texture, _texture->ink(), state);
}

void RenderTexture::dispose() {
  _texture = nullptr;
  Node::dispose();
}

}  // namespace ravelo
