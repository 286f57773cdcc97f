#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "platform/display/Node.h"

namespace ravelo {

enum class TouchPhase : std::uint8_t {
  HOVER,  // the pointer is over the node, not pressed
  BEGAN,  // pressed
  MOVED,  // moved while pressed
  ENDED   // released
};

// The mouse or a finger.
struct Touch {
  TouchPhase phase = TouchPhase::HOVER;
  Point position;  // on the stage
  Point previous;  // where it was at the event before
  // Pressed: it is still on the node that was hit, and the player had seen that one. See TouchRouter.
  bool isOnTarget = false;

  Point positionIn(const Node& node) const { return node.fromStage(position); }
  Point movementIn(const Node& node) const { return positionIn(node) - node.fromStage(previous); }
};

// The data of a NodeEvent::TOUCH. It goes to the node that was hit, then to its ancestors up to the stage.
//
//   void Button::onTouch(const Event& event) {
//     if (TouchEvent::of(event).touchOn(*this, TouchPhase::ENDED)) press();
//   }
//
// A node that the pointer leaves, or whose press the system takes away, hears one event without a touch on
// it.
class TouchEvent {
 public:
  // The node that was hit, then its ancestors.
  using Path = std::vector<std::weak_ptr<Node>>;

  TouchEvent(const Touch& touch, Path path) : _touch(touch), _path(std::move(path)) {}

  // What a touch event carries. An event of another kind has no touch on any node.
  static const TouchEvent& of(const Event& event);

  // The touch, if it is on this node or inside it; else null. A press stays on the nodes on which it began.
  const Touch* touchOn(const Node& node) const;
  const Touch* touchOn(const Node& node, TouchPhase phase) const;
  // The node that was hit. Null if it is gone.
  std::shared_ptr<Node> target() const { return _path.empty() ? nullptr : _path.front().lock(); }

  // The ancestors of the node that is hearing this event hear nothing of it; its other listeners do. To
  // silence these too, call stopImmediatePropagation() of the event itself.
  void stopPropagation() const { _isStopped = true; }

 private:
  friend class TouchRouter;

  Touch _touch;
  Path _path;
  mutable bool _isStopped = false;
};

}  // namespace ravelo
