#include "platform/display/NineSlice.h"

#include <algorithm>
#include <cmath>

#include "platform/graphics/Renderer.h"

namespace ravelo {

NineSlice::NineSlice(std::shared_ptr<const Texture> texture, const Rectangle& middle)
    : _texture(std::move(texture)),
      _middle(middle),
      _width(_texture ? _texture->width() : middle.right()),
      _height(_texture ? _texture->height() : middle.bottom()) {}

void NineSlice::setSize(double width, double height) {
  _width = std::max(0.0, width);
  _height = std::max(0.0, height);
}

void NineSlice::setWidth(double width) {
  if (scaleX() != 0) setSize(width / std::abs(scaleX()), _height);
}

void NineSlice::setHeight(double height) {
  if (scaleY() != 0) setSize(_width, height / std::abs(scaleY()));
}

namespace {

// Where the cuts lie, along one side: in the picture and on the screen.
struct Cuts {
  double from[4];
  double to[4];
};

// Borders keep their size until there is no room for both.
Cuts cut(double pictureSize, double middle, double middleSize, double size) {
  const double before = middle;
  const double after = pictureSize - middle - middleSize;
  const double fit = before + after > size ? size / (before + after) : 1;
  return {{0, middle, middle + middleSize, pictureSize}, {0, before * fit, size - after * fit, size}};
}

}  // namespace

void NineSlice::draw(Renderer& renderer, const DrawState& state) {
  if (!_texture) return;
  DrawState own = state;
  own.tint = tinted(state.tint, _color);
  const Cuts across = cut(_texture->width(), _middle.x, _middle.width, _width);
  const Cuts down = cut(_texture->height(), _middle.y, _middle.height, _height);
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 3; ++column) {
      const Rectangle part{across.from[column], down.from[row], across.from[column + 1] - across.from[column],
                           down.from[row + 1] - down.from[row]};
      const Rectangle place{across.to[column], down.to[row], across.to[column + 1] - across.to[column],
                            down.to[row + 1] - down.to[row]};
      renderer.drawPart(*_texture, part, place, own);
    }
}

}  // namespace ravelo
