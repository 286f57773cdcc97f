#pragma once

#include <memory>

namespace ravelo {

class Container;
class SceneElementStarling;

// Keeps all screens, panels and popups in one order, in whatever order they are shown: by the keys of their
// elements. Of equal keys, the one shown last lies beneath.
class SceneStarling {
 public:
  SceneStarling();

  static void showChild(const std::shared_ptr<SceneElementStarling>& element);
  static void hideChild(const SceneElementStarling& element);
  static bool checkChildVisibility(const SceneElementStarling& element);

  // What holds the shown ones. It lies beneath all else on the game's stage.
  static Container& scene();

 private:
  const std::shared_ptr<Container> _scene;
};

}  // namespace ravelo
