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
  state.matrix = Matrix::scaling(_texture->scaleFactor(), _texture->scaleFactor());
  function(state);
  _renderer.endTarget();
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

// As a fan of narrow quads from one side to the other.
void RenderTexture::eraseCircle(Point center, double radius) {
  paint([&](DrawState& state) {
    state.blend = BlendMode::ERASE;
    constexpr int SLICES = 48;
    const auto edge = [&](int slice) {
      const double angle = std::numbers::pi * slice / SLICES;
      return Point{std::cos(angle) * radius, std::sin(angle) * radius};
    };
    Vertex* vertex = _renderer.addQuads(nullptr, SLICES, state);
    for (int slice = 0; slice < SLICES; ++slice) {
      const Point left = edge(slice);
      const Point right = edge(slice + 1);
      for (const Point corner : {Point{left.x, -left.y}, {right.x, -right.y}, right, left}) {
        const Point pixel = state.matrix * (center + corner);
        vertex->x = static_cast<float>(pixel.x);
        vertex->y = static_cast<float>(pixel.y);
        ++vertex;
      }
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
