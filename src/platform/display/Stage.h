#pragma once

#include <memory>
#include <vector>

#include "platform/display/Container.h"

namespace ravelo {

class FrameClock;
class Layer;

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

  static void enter(Node& node, Stage& stage);
  static void tellLeaving(Node& node);
  static void forget(Node& node);

  Layer& _layer;
  std::shared_ptr<Graveyard> _nodesToFree;
  double _width = 0;
  double _height = 0;
};

}  // namespace ravelo
