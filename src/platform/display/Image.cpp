#include "platform/display/Image.h"

#include <algorithm>
#include <cmath>

#include "platform/graphics/Renderer.h"

namespace ravelo {
namespace {

constexpr Rectangle MISSING_ART{0, 0, 64, 64};

}  // namespace

Image::Image(std::shared_ptr<const Texture> texture) : _texture(std::move(texture)) {}

void Image::setTexture(std::shared_ptr<const Texture> texture) {
  _texture = std::move(texture);
}

void Image::setTextureKeepSize(std::shared_ptr<const Texture> texture) {
  const Rectangle before = ownBounds();
  _texture = std::move(texture);
  const Rectangle after = ownBounds();
  if (after.isEmpty()) return;
  setScaleX(scaleX() * before.width / after.width);
  setScaleY(scaleY() * before.height / after.height);
}

void Image::fitTexture(std::shared_ptr<const Texture> texture) {
  const Rectangle place = bounds();
  _texture = std::move(texture);
  const Rectangle own = ownBounds();
  if (place.isEmpty() || own.isEmpty()) return;
  const double scale = std::min(place.width / own.width, place.height / own.height);
  setScaleX(std::copysign(scale, scaleX()));
  setScaleY(std::copysign(scale, scaleY()));
  alignPivot();
  setPosition(place.x + place.width / 2, place.y + place.height / 2);
}

Rectangle Image::ownBounds() const {
  return _texture ? Rectangle{0, 0, _texture->width(), _texture->height()} : MISSING_ART;
}

void Image::draw(Renderer& renderer, const DrawState& state) {
  DrawState own = state;
  if (!_texture) {
    own.tint = 0xFF00FF;
    renderer.drawRectangle(MISSING_ART, own);
    return;
  }
  own.tint = tinted(state.tint, _color);
  renderer.drawTexture(*_texture, _texture->ink(), own);
}

}  // namespace ravelo
