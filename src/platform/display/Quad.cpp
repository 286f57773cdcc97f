#include "platform/display/Quad.h"

#include "platform/graphics/Renderer.h"

namespace ravelo {

Quad::Quad(double width, double height, Color color)
    : _width(width), _height(height), _top(color), _bottom(color) {}

void Quad::setGradient(Color top, Color bottom) {
  _top = top;
  _bottom = bottom;
}

void Quad::draw(Renderer& renderer, const DrawState& state) {
  DrawState own = state;
  own.tint = tinted(state.tint, _top);
  if (_top == _bottom) return renderer.drawRectangle(ownBounds(), own);

  DrawState lower = state;
  lower.tint = tinted(state.tint, _bottom);
  renderer.drawGradient(ownBounds(), own, lower);
}

}  // namespace ravelo
