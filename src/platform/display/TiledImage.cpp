#include "platform/display/TiledImage.h"

#include <algorithm>
#include <cmath>

#include "platform/graphics/Renderer.h"

namespace ravelo {

TiledImage::TiledImage(std::shared_ptr<const Texture> texture, double width, double height)
    : _texture(std::move(texture)), _width(width), _height(height) {}

void TiledImage::setSize(double width, double height) {
  _width = std::max(0.0, width);
  _height = std::max(0.0, height);
}

void TiledImage::setWidth(double width) {
  if (scaleX() != 0) setSize(width / std::abs(scaleX()), _height);
}

void TiledImage::setHeight(double height) {
  if (scaleY() != 0) setSize(_width, height / std::abs(scaleY()));
}

void TiledImage::draw(Renderer& renderer, const DrawState& state) {
  if (!_texture || _texture->width() <= 0 || _texture->height() <= 0) return;
  for (double y = 0; y < _height; y += _texture->height())
    for (double x = 0; x < _width; x += _texture->width()) {
      const Rectangle part{0, 0, std::min(_texture->width(), _width - x),
                           std::min(_texture->height(), _height - y)};
      renderer.drawPart(*_texture, part, {x, y, part.width, part.height}, state);
    }
}

}  // namespace ravelo
