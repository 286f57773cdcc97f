#pragma once

#include <memory>

#include "platform/display/Container.h"
#include "ui/scene/SceneLayer.h"

namespace ravelo {

class Quad;

// What a screen, a panel or a popup stands on. It is made once and then shown and hidden by SceneStarling.
class SceneElementStarling : public Container {
 public:
  static constexpr double SHADE = 0.5;  // how dark the backdrop is

  SceneElementStarling(SceneLayer layer, int index) : _layer(layer), _index(index) {}

  SceneLayer layer() const { return _layer; }
  int index() const { return _index; }
  int key() const { return static_cast<int>(_layer) + _index; }  // larger is nearer to the player

  // Darkens all that lies beneath and keeps touches from it. Listeners on the backdrop hear them.
  void addModalFon();
  const std::shared_ptr<Quad>& modalFon() const { return _modalFon; }  // none unless it is modal
  void alignModalFon();                                                // to the scene as large as it is now

 private:
  const SceneLayer _layer;
  const int _index;
  std::shared_ptr<Quad> _modalFon;
};

}  // namespace ravelo
