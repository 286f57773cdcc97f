#pragma once

#include "platform/display/Node.h"
#include "platform/graphics/Texture.h"

namespace ravelo {

// A picture whose middle stretches while its corners keep their size: panels, buttons, bars. Its width and
// height are its own and never scale the borders.
class NineSlice : public Node {
 public:
  // The middle, in layout units of the picture.
  NineSlice(std::shared_ptr<const Texture> texture, const Rectangle& middle);

  void setTexture(std::shared_ptr<const Texture> texture) { _texture = std::move(texture); }

  Color color() const { return _color; }
  void setColor(Color color) { _color = color; }

  // The size before its scale.
  void setSize(double width, double height);
  void setWidth(double width) override;
  void setHeight(double height) override;

  Rectangle ownBounds() const override { return {0, 0, _width, _height}; }
  void draw(Renderer& renderer, const DrawState& state) override;
  // Panels are large, so their shadow is painted once, and then stretches as they do. It grows with the
  // panel's own scale.
  void drawBlurred(Renderer& renderer, const DrawState& silhouette, const Matrix& parent, float blur,
                   float opacity) override;

 private:
  std::shared_ptr<const Texture> paintShadow(Renderer& renderer, double reach, float blur,
                                             float opacity) const;

  std::shared_ptr<const Texture> _texture;
  Rectangle _middle;
  double _width;
  double _height;
  Color _color = WHITE;
};

}  // namespace ravelo
