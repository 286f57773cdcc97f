#pragma once

#include "platform/display/Node.h"
#include "platform/graphics/Texture.h"

namespace ravelo {

// A picture. Made from no texture it shows a magenta square, so that missing art is seen.
class Image : public Node {
 public:
  explicit Image(std::shared_ptr<const Texture> texture);

  const std::shared_ptr<const Texture>& texture() const { return _texture; }
  void setTexture(std::shared_ptr<const Texture> texture);
  // The new picture takes the size on the screen of the old one.
  void setTextureKeepSize(std::shared_ptr<const Texture> texture);
  // The new picture keeps its proportions and lies in the middle of the old one's place, as large as fits.
  void fitTexture(std::shared_ptr<const Texture> texture);

  // Tints the picture.
  Color color() const { return _color; }
  void setColor(Color color) { _color = color; }

  Rectangle ownBounds() const override;
  void draw(Renderer& renderer, const DrawState& state) override;

 private:
  std::shared_ptr<const Texture> _texture;
  Color _color = WHITE;
};

}  // namespace ravelo
