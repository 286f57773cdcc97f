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

  SceneElementStarling(SceneLayer on, int at) : layer(on), index(at) {}

  SceneLayer layer;  // SceneStarling::moveElementToLayer changes them
  int index;
  int key() const { return static_cast<int>(layer) + index; }  // larger is nearer to the player

  // Darkens all that lies beneath and keeps touches from it. Listeners on the backdrop hear them.
  void addModalFon();
  const std::shared_ptr<Quad>& modalFon() const { return _modalFon; }  // none unless it is modal
  void alignModalFon();                                                // to the scene as large as it is now

 private:
  std::shared_ptr<Quad> _modalFon;
};

}  // namespace ravelo
