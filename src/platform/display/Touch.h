#pragma once

#include <memory>
#include <vector>

#include "platform/display/Node.h"

namespace ravelo {

enum class TouchPhase : std::uint8_t {
  HOVER,       // the pointer is over the node, not pressed
  BEGAN,       // pressed
  MOVED,       // moved while pressed
  STATIONARY,  // still pressed, not moved since
  ENDED        // released
};

// One finger or the mouse.
struct Touch {
  TouchPhase phase = TouchPhase::HOVER;
  Point position;                // on the stage
  Point previous;                // where it was at the event before
  std::shared_ptr<Node> target;  // the node that was hit; while pressed, the one on which the press began

  Point positionIn(const Node& node) const { return node.fromStage(position); }
  Point movementIn(const Node& node) const { return positionIn(node) - node.fromStage(previous); }
};

// The data of a NodeEvent::TOUCH. It goes to the node that was hit, then to its ancestors up to the stage.
//
//   void Button::onTouch(const Event& event) {
//     if (TouchEvent::of(event).touchOn(*this, TouchPhase::ENDED)) press();
//   }
//
// When the pointer leaves a node, the node hears one event without a touch on it.
class TouchEvent {
 public:
  explicit TouchEvent(Touch touch) : _touch(std::move(touch)) {}

  // The touches that an event carries. An event of another kind carries none.
  static const TouchEvent& of(const Event& event);

  // The touch if it is on this node or inside it, else null.
  const Touch* touchOn(const Node& node) const;
  const Touch* touchOn(const Node& node, TouchPhase phase) const;
  const Touch& touch() const { return _touch; }

  // The node's ancestors hear nothing of this event; its other listeners do.
  void stopPropagation() const { _stopped = true; }
  bool isStopped() const { return _stopped; }

 private:
  Touch _touch;
  mutable bool _stopped = false;
};

}  // namespace ravelo
