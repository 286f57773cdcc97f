#include "ui/scene/SceneStarling.h"

#include <algorithm>

#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "platform/display/Stage.h"
#include "ui/scene/SceneElementStarling.h"

namespace ravelo {

SceneStarling::SceneStarling() : _scene(std::make_shared<Container>()) {
  _scene->name = "scene";
}

Container& SceneStarling::scene() {
  const auto& scene = Run::get<SceneStarling>()._scene;
  if (auto* stage = Framework::stageStarling(); stage && !scene->parent()) stage->addChildAt(scene, 0);
  return *scene;
}

void SceneStarling::showChild(const std::shared_ptr<SceneElementStarling>& element) {
  element->alignModalFon();
  const auto& children = scene().children();
  const auto above = std::find_if(children.begin(), children.end(), [&](const auto& child) {
    const auto* shown = dynamic_cast<const SceneElementStarling*>(child.get());
    return shown && shown->key() >= element->key();
  });
  scene().addChildAt(element, static_cast<int>(above - children.begin()));
}

void SceneStarling::hideChild(const SceneElementStarling& element) {
  scene().removeChild(element);
}

bool SceneStarling::checkChildVisibility(const SceneElementStarling& element) {
  return element.parent() != nullptr;
}

}  // namespace ravelo
