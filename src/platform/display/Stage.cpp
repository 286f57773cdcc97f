#include "platform/display/Stage.h"

#include <exception>

#include "platform/display/Layer.h"

namespace ravelo {

Stage::Stage(Layer& layer) : _layer(layer), _nodesToFree(std::make_shared<Graveyard>()) {
  _stage = this;
  _presence = Presence::ON_STAGE;
  _graveyard = _nodesToFree;
}

Stage::~Stage() = default;

FrameClock& Stage::clock() const {
  return _layer.clock();
}

Node* Stage::hitTest(Point point) {
  if (!lets(point)) return nullptr;
  const bool isOnScreen = Rectangle{0, 0, _width, _height}.contains(point);
  Node* hit = isOnScreen ? Container::hitTest(point) : nullptr;
  return hit ? hit : this;
}

void Stage::collect(Node& node, std::string_view type, std::vector<std::shared_ptr<Node>>& listeners) {
  if (node.hasEventListener(type)) listeners.push_back(node.shared_from_this());
  if (const Container* container = node.asContainer())
    for (const auto& child : container->_children)
      collect(*child, type, listeners);
}

void Stage::enter(Node& node, Stage& stage) {
  std::vector<std::shared_ptr<Node>> listeners;
  setStage(node, &stage, listeners);
  std::exception_ptr problem;
  for (const auto& listener : listeners) {
    if (listener->_presence != Presence::ENTERING) continue;  // gone again, or told already
    listener->_presence = Presence::ON_STAGE;
    try {
      listener->dispatchEventWith(NodeEvent::ADDED_TO_STAGE);
    } catch (...) {
      if (!problem) problem = std::current_exception();
    }
  }
  if (problem) std::rethrow_exception(problem);
}

void Stage::setStage(Node& node, Stage* stage, std::vector<std::shared_ptr<Node>>& listeners) {
  node._stage = stage;
  node._presence = Presence::ON_STAGE;
  if (node.hasEventListener(NodeEvent::ADDED_TO_STAGE)) {
    node._presence = Presence::ENTERING;
    listeners.push_back(node.shared_from_this());
  }
  if (Container* container = node.asContainer()) {
    container->_graveyard = stage->_nodesToFree;
    for (const auto& child : container->_children)
      setStage(*child, stage, listeners);
  }
}

void Stage::tellLeaving(Node& node) {
  std::vector<std::shared_ptr<Node>> listeners;
  collect(node, NodeEvent::REMOVED_FROM_STAGE, listeners);
  std::exception_ptr problem;
  for (const auto& listener : listeners) {
    // An earlier listener has taken it off, or elsewhere.
    if (listener->_presence == Presence::OFF_STAGE || !listener->isInside(node)) continue;
    listener->_presence = Presence::OFF_STAGE;
    try {
      listener->dispatchEventWith(NodeEvent::REMOVED_FROM_STAGE);
    } catch (...) {
      if (!problem) problem = std::current_exception();
    }
  }
  if (problem) std::rethrow_exception(problem);
}

void Stage::forget(Node& node) {
  node._stage = nullptr;
  node._presence = Presence::OFF_STAGE;
  if (const Container* container = node.asContainer())
    for (const auto& child : container->_children)
      forget(*child);
}

}  // namespace ravelo
