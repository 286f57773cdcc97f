#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/display/StarlingMouseShield.h"
#include "platform/display/Touch.h"
#include "platform/time/Guard.h"

namespace ravelo {

class Layer;

// What the system reports of the mouse (its left button) and of fingers, in pixels of the window.
struct PointerInput {
  enum class Kind : std::uint8_t {
    MOVE,
    DOWN,
    UP,
    LEAVE,   // the mouse left the window
    CANCEL,  // the system took the press away, whichever finger it was
    WHEEL
  };
  Kind kind = Kind::MOVE;
  Point position;
  std::int64_t finger = MOUSE;
  double notches = 0;  // of the wheel; up is positive

  static constexpr std::int64_t MOUSE = -1;
};

// Decides which nodes hear of the mouse and of fingers.
//
// There is one press at a time; other fingers are ignored until it ends. It belongs to the node on which it
// began, wherever it goes. Where no node is hit, the stage of the lowest layer hears the touch alone. A press
// whose end was never reported, because another window got it, ends when its finger comes down again.
//
// Fingers cannot hover, yet the game shows a cursor where a press is about to act. So the stage alone hears a
// hover before a finger's press and with each of its moves, and a press never ends in the same turn in which
// it began or moved: the cursor gets its frame. A press that has waited for others longer than a few frames
// is dropped, lest the game go on playing by itself after a storm of clicks.
//
// A press means what the player has seen there, and seeing takes time (SIGHT). So for a moment no key can be
// pressed that has taken the place of the one he pressed last, and none at all once something has opened by
// itself. Touch::isOnTarget says so to keys. Boards and lists hear every press.
class TouchRouter {
 public:
  // The topmost first. Layers that are stopped, or not there yet, hear nothing.
  void setLayers(std::vector<Layer*> layers);
  StarlingMouseShield& shield() { return _shield; }
  void setGuard(const Guard& guard) { _guard = guard; }

  static constexpr int SIGHT = 18;  // frames: 0.6 seconds
  // A dialog has opened above all that could be pressed. Unless it answers a key that he has just pressed, it
  // takes the player so many frames to see it: none if he has been waiting for it.
  void onCovered(int sight = SIGHT);
  // The same of what answers no key, however lately he has pressed one.
  void onInterrupted(int sight = SIGHT);
  // Whether the player has seen all that he can press.
  bool isSeen() const { return _frame >= _last.seenFrom; }
  // Enter, Space or Back has pressed what bears this name. Whether the player meant it.
  bool pressByKeyboard(std::string_view target);

  void push(const PointerInput& input);
  // Delivers what has come in. Once a turn, before the layers' frame events. The turn before has taken so
  // long.
  void deliver(double seconds = 0);
  // Delivers all of it, since what comes next is for whatever the player has pressed before.
  void catchUp();

  // The mouse is over something that wants to be clicked, also if that has come while the mouse rested.
  bool wantsHandCursor() const;

 private:
  struct Place {
    Layer* layer = nullptr;
    TouchEvent::Path path;
  };

  struct Press {
    bool isOnKey = true;
    std::string target = {};
    Point pixel = {};
    int seenFrom = 0;    // the frame from which on the player has seen what lies there now
    int latestFrom = 0;  // the same if he goes on pressing; up to it, a dialog answers him
  };

  struct Waiting {
    PointerInput input;
    int turn = 0;  // when it came in
  };

  bool isPressing(const PointerInput& input) const { return _isPressed && input.finger == _finger; }
  void handle(const PointerInput& input);
  void hover(const PointerInput& input);
  void press(const PointerInput& input);
  void drag(const PointerInput& input, TouchPhase phase);
  void cancel();
  void turnWheel(const PointerInput& input);

  bool isMeant(std::string_view target, Point pixel) const;
  void onPressed(std::string_view target, Point pixel, bool isMeant);
  bool isOnTarget(Point position) const;
  bool isNear(Point from, Point to) const;

  Place placeUnder(Point pixel) const;
  bool isListening(const Layer* layer) const;
  void hoverOnStage(const Layer& layer, Point position);
  // To the nodes of a path, up to where a listener stops it. Nodes that have heard this event are left out.
  void send(const std::shared_ptr<TouchEvent>& event, const TouchEvent::Path& path,
            const TouchEvent::Path& haveHeard = {});

  Guard _guard;
  std::vector<Layer*> _layers;
  StarlingMouseShield _shield;
  std::deque<Waiting> _inputs;
  int _turn = 0, _frame = 0;
  Place _hovered;  // by the mouse
  std::optional<Point> _mouse;
  Place _pressed;
  bool _isPressed = false;
  std::int64_t _finger = PointerInput::MOUSE;  // that presses
  Point _previous;

  // Of the press, on the stage and in the space of the node that was hit: where it began.
  Point _start, _hold;
  bool _isMeant = false;
  Press _last;  // that was meant
};

}  // namespace ravelo
