#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "base/Lifetime.h"
#include "ui/scene/SceneLayer.h"

namespace ravelo {

class Container;
class SceneElementStarling;

// Keeps all screens, panels and popups in one order, in whatever order they are shown: by the keys of their
// elements. Of equal keys, the one shown last lies beneath.
//
// A dialog can stand before a cast of the screen: one still picture of some layers, blurred and darkened, in
// place of all that stands on them.
//
//   SceneStarling::castDo({SceneLayer::PRIMARY, SceneLayer::PRIMARY_OVER}, SceneStarling::BLUR);
//   ...
//   SceneStarling::castUndo();    // the popup manager does it when its last popup has closed
class SceneStarling : public Lifetime {
 public:
  SceneStarling();

  static void showChild(const std::shared_ptr<SceneElementStarling>& element);
  static void hideChild(SceneElementStarling& element);
  static void unregisterChild(std::string_view name);  // hides whatever has it
  // Nearer to the player, or farther from him.
  static void moveElementToLayer(const std::shared_ptr<SceneElementStarling>& element, SceneLayer layer,
                                 int index);
  static void alignChildren();  // to the scene as large as it is now; it happens by itself
  // Also while a cast stands in its place.
  static bool checkChildVisibility(const SceneElementStarling& element);

  // What holds the shown ones. It lies beneath all else on the game's stage.
  static Container& scene();

  // Takes the place of an earlier one. While it stands, all sounds are half as loud. FwEventType::CAST_DONE
  // tells the picture, a native Container, or null where there was nothing to cast.
  enum CastLook { PLAIN = 0, BLUR = 1, BLACKOUT = 2 };
  static void castDo(const std::vector<SceneLayer>& layers, int look = PLAIN);
  static void castUndo();
  static bool inCast();

 private:
  bool isCast(const SceneElementStarling& element) const;
  void cast(const std::vector<SceneLayer>& layers, int look);
  void castAgain();
  void capture(const std::vector<std::shared_ptr<SceneElementStarling>>& elements, int look);
  void softenSound(bool softer);

  const std::shared_ptr<Container> _scene;
  std::vector<SceneLayer> _castedScenes;
  int _castLook = PLAIN;
  std::shared_ptr<SceneElementStarling> _castPicture;  // none: no cast stands
  double _castHeight = 0;                              // of the scene, when it was made
  bool _isSoundSoft = false;
};

}  // namespace ravelo
