#pragma once

#include <memory>

#include "platform/display/Node.h"
#include "platform/graphics/Renderer.h"

namespace ravelo {

// A picture that the game draws itself, once, and then shows: the dark sheet of the tutorial with its holes.
// Its pixels are freed with it.
class RenderTexture : public Node {
 public:
  // Clear at first. `density`: pixels a unit.
  RenderTexture(Renderer& renderer, double width, double height, double density = 1);

  void fill(Color color, double alpha);
  void eraseRectangle(const Rectangle& rectangle);
  void eraseCircle(Point center, double radius);
  // Stamps a node as it stands in its parent's space.
  void stamp(Node& node);

  Rectangle ownBounds() const override { return {0, 0, _width, _height}; }
  void draw(Renderer& renderer, const DrawState& state) override;
  void dispose() override;

 private:
  template <class Function>
  void paint(Function function);

  Renderer& _renderer;
  double _width;
  double _height;
  std::shared_ptr<const Texture> _texture;
};

}  // namespace ravelo
