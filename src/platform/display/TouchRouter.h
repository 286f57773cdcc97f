#pragma once

#include <deque>
#include <memory>
#include <vector>

#include "platform/display/Touch.h"

namespace ravelo {

class Layer;

// What the window reports of mouse and fingers, in window pixels.
struct PointerInput {
  enum class Kind : std::uint8_t {
    MOVE,
    DOWN,
    UP,
    LEAVE,   // the mouse left the window
    CANCEL,  // the system took the touch away: it ends on no node
    WHEEL
  };
  Kind kind = Kind::MOVE;
  Point position;
  bool isFinger = false;
  double wheel = 0;  // notches, up is positive
};

// Decides which node hears of a touch. There is one press at a time; further fingers are ignored by the
// caller.
//
// A press belongs to the node on which it began until it ends, wherever it goes. Fingers cannot hover, yet
// the game shows a cursor where a press is about to act: so the stage alone hears a hover before a finger's
// press and with every move, and the end of a press waits until a frame has run since.
class TouchRouter {
 public:
  // The topmost layer first. A layer may be missing or stopped.
  explicit TouchRouter(std::vector<Layer*> layers);
  ~TouchRouter();
  void setLayers(std::vector<Layer*> layers);

  void push(const PointerInput& input) { _inputs.push_back(input); }
  // Delivers what has come in: once a turn, before the per-frame events.
  void deliver();

  // The mouse stands on something that asks for the hand.
  bool wantsHandCursor() const;

 private:
  struct Path {  // the node that was hit, then its ancestors
    std::vector<std::weak_ptr<Node>> nodes;
    Layer* layer = nullptr;
  };

  void handle(const PointerInput& input);
  void hover(const PointerInput& input);
  void press(const PointerInput& input);
  void movePressed(const PointerInput& input, TouchPhase phase);
  void turnWheel(const PointerInput& input);
  Path pathUnder(Point windowPixel) const;

  std::vector<Layer*> _layers;
  std::deque<PointerInput> _inputs;
  Path _pressed;
  Path _hovered;
  Point _previous;
  bool _isPressed = false;
};

}  // namespace ravelo
