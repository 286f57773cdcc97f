#pragma once

#include "platform/display/Node.h"

namespace ravelo {

// A rectangle of one colour, or of two that flow into each other from top to bottom.
class Quad : public Node {
 public:
  Quad(double width, double height, Color color = WHITE);

  Color color() const { return _top; }
  void setColor(Color color) { _top = _bottom = color; }
  void setGradient(Color top, Color bottom);

  Rectangle ownBounds() const override { return {0, 0, _width, _height}; }
  void draw(Renderer& renderer, const DrawState& state) override;

 private:
  double _width;
  double _height;
  Color _top;
  Color _bottom;
};

}  // namespace ravelo
