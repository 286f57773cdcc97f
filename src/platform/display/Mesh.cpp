#include "platform/display/Mesh.h"

#include "platform/display/Image.h"
#include "platform/graphics/Renderer.h"

namespace ravelo {

Mesh::Mesh() {
  setTouchable(false);
}

void Mesh::add(const Image& image) {
  if (!image.texture()) return;
  const Rectangle bounds = image.bounds();
  _bounds = _pieces.empty() ? bounds : _bounds.united(bounds);
  _pieces.push_back({image.texture(), image.matrix(), image.color(), static_cast<float>(image.alpha())});
}

void Mesh::draw(Renderer& renderer, const DrawState& state) {
  if (!state.shows(_bounds)) return;
  DrawState own = state;
  for (const Piece& piece : _pieces) {
    own.matrix = state.matrix * piece.matrix;
    own.tint = tinted(state.tint, piece.color);
    own.alpha = state.alpha * piece.alpha;
    renderer.drawTexture(*piece.texture, piece.texture->ink(), own);
  }
}

}  // namespace ravelo
