#pragma once

#include <memory>
#include <vector>

#include "platform/display/Container.h"

namespace ravelo {

class FrameClock;
class Layer;

// Keeps what was taken off the stage until the turn ends: the code that took it off may be the node's own.
struct Graveyard {
  std::vector<std::shared_ptr<Node>> nodes;
};

// The root of a display tree: what stands on it is on the screen.
class Stage : public Container {
 public:
  explicit Stage(Layer& layer);
  ~Stage() override;

  Layer& layer() const { return _layer; }
  // Tweens, delayed calls and clips of this layer run on its clock.
  FrameClock& clock() const;

  // The logical size, whatever stands on the stage. Layer::fit changes it.
  double width() const override { return _width; }
  double height() const override { return _height; }

  // A touch that meets no node means the stage.
  Node* hitTest(Point point) override;

 private:
  friend class Container;
  friend class Layer;
  friend class Node;

  // For a node and all below it.
  static void enter(Node& node, Stage& stage);
  static void tellLeaving(Node& node);
  static void forget(Node& node);
  static void setStage(Node& node, Stage* stage, std::vector<std::shared_ptr<Node>>& listeners);
  static void collect(Node& node, std::string_view type, std::vector<std::shared_ptr<Node>>& listeners);

  Layer& _layer;
  std::shared_ptr<Graveyard> _nodesToFree;
  double _width = 0;
  double _height = 0;
};

}  // namespace ravelo
