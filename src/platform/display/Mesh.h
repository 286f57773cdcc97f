#pragma once

#include <vector>

#include "platform/display/Node.h"
#include "platform/graphics/Texture.h"

namespace ravelo {

class Image;

// Hundreds of still pictures merged into one node, in the order in which they were added: a board's
// background with its frame. Not touchable.
class Mesh : public Node {
 public:
  Mesh();

  // Takes over where the image stands, how large it is, its colour and opacity. The image itself is free to
  // go or to be moved on to the next place.
  void add(const Image& image);

  Rectangle ownBounds() const override { return _bounds; }
  void draw(Renderer& renderer, const DrawState& state) override;

 private:
  struct Piece {
    std::shared_ptr<const Texture> texture;
    Matrix matrix;
    Color color;
    float alpha;
  };

  std::vector<Piece> _pieces;
  Rectangle _bounds;
};

}  // namespace ravelo
