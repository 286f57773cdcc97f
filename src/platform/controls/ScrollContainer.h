#pragma once

#include <memory>

#include "platform/display/Container.h"

namespace ravelo {

// A window onto children that are stacked from top to bottom. It scrolls by finger, by wheel and by the bar
// at its right edge, and never past its ends.
//
// Children keep their x. Where they stand and how far it can scroll follows their heights at all times.
class ScrollContainer : public Container {
 public:
  ScrollContainer(double width, double height);
  ~ScrollContainer() override;

  // Units from the top of the content to the top of the window.
  double position() const { return _position; }
  void scrollTo(double position);  // at once, kept inside the ends
  double maxPosition() const;
  double contentHeight() const;

  void setSize(double width, double height);
  void setGap(double gap) { _gap = gap; }                  // between two children
  void setWheelStep(double units) { _wheelStep = units; }  // for a notch

  // True while the running press scrolls a container around this node: such a press presses nothing else.
  static bool isDragging(const Node& node);

  // Puts every child where it belongs. Done by itself once a frame and whenever it scrolls.
  void arrange();

  void setWidth(double width) override;
  void setHeight(double height) override;
  Rectangle ownBounds() const override { return {0, 0, _width, _height}; }
  Rectangle boundsUnder(const Matrix& matrix) const override { return matrix.boundsOf(ownBounds()); }
  Node* hitTest(Point point) override;
  void draw(Renderer& renderer, const DrawState& state) override;

 private:
  enum class Drag { NONE, WAITING, CONTENT, BAR };
  void onFrame(const Event& event);
  void onTouch(const Event& event);
  void onWheel(const Event& event);
  Rectangle bar() const;  // empty while everything fits

  double _width;
  double _height;
  double _gap = 0;
  double _wheelStep = 30;
  double _position = 0;
  double _speed = 0;      // units a second, after the finger has let go
  double _travelled = 0;  // by the finger since the last frame
  double _wheelWay = 0;   // still to go after a turn of the wheel
  double _start = 0;      // of the press, in own space
  Drag _drag = Drag::NONE;
};

}  // namespace ravelo
