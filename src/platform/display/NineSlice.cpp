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

void drawSlices(Renderer& renderer, const Texture& texture, const Rectangle& middle, const Rectangle& at,
                const DrawState& state) {
  const Cuts across = cut(texture.width(), middle.x, middle.width, at.width);
  const Cuts down = cut(texture.height(), middle.y, middle.height, at.height);
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 3; ++column) {
      const Rectangle part{across.from[column], down.from[row], across.from[column + 1] - across.from[column],
                           down.from[row + 1] - down.from[row]};
      const Rectangle place{at.x + across.to[column], at.y + down.to[row],
                            across.to[column + 1] - across.to[column], down.to[row + 1] - down.to[row]};
      renderer.drawPart(texture, part, place, state);
    }
}

}  // namespace

void NineSlice::draw(Renderer& renderer, const DrawState& state) {
  if (!_texture) return;
  DrawState own = state;
  own.tint = tinted(state.tint, _color);
  drawSlices(renderer, *_texture, _middle, ownBounds(), own);
}

void NineSlice::drawBlurred(Renderer& renderer, const DrawState& silhouette, const Matrix&, float blur,
                            float opacity) {
  if (!_texture) return;
  const double reach = std::ceil(blur / 2) + 1;  // beyond each edge of the panel
  Texture::Shadow& shadow = _texture->shadow();
  if (!shadow.picture || shadow.middle != _middle || shadow.blur != blur || shadow.opacity != opacity ||
      shadow.losses != renderer.losses())
    shadow = {paintShadow(renderer, reach, blur, opacity), _middle, blur, opacity, renderer.losses()};
  drawSlices(renderer, *shadow.picture, {_middle.x + 2 * reach, _middle.y + 2 * reach, 1, 1},
             ownBounds().grown(reach), silhouette);
}

// Of a panel so small that its middle just shows the shadow of each border alone.
std::shared_ptr<const Texture> NineSlice::paintShadow(Renderer& renderer, double reach, float blur,
                                                      float opacity) const {
  NineSlice panel(_texture, _middle);
  panel.setSize(_texture->width() - _middle.width + 2 * reach + 1,
                _texture->height() - _middle.height + 2 * reach + 1);
  const Rectangle all{0, 0, panel._width + 2 * reach, panel._height + 2 * reach};
  const auto target =
      renderer.createTarget(static_cast<int>(std::ceil(all.width)), static_cast<int>(std::ceil(all.height)));
  DrawState state = renderer.beginTarget(target);
  state.matrix = Matrix::translation(reach, reach);
  state.isSilhouette = true;
  panel.Node::drawBlurred(renderer, state, Matrix{}, blur, opacity);
  renderer.endTarget();
  return std::make_shared<Texture>(target, all, 1);
}

}  // namespace ravelo
