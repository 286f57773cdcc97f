#pragma once

#include "platform/display/Node.h"
#include "platform/graphics/Texture.h"

namespace ravelo {

// A picture laid side by side until it fills a rectangle; the last tiles are cut off.
class TiledImage : public Node {
 public:
  TiledImage(std::shared_ptr<const Texture> texture, double width, double height);

  void setTexture(std::shared_ptr<const Texture> texture) { _texture = std::move(texture); }
  // The size before its scale. Setting width and height lays more tiles and leaves their size alone.
  void setSize(double width, double height);
  void setWidth(double width) override;
  void setHeight(double height) override;

  Rectangle ownBounds() const override { return {0, 0, _width, _height}; }
  void draw(Renderer& renderer, const DrawState& state) override;

 private:
  std::shared_ptr<const Texture> _texture;
  double _width;
  double _height;
};

}  // namespace ravelo
