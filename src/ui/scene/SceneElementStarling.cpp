#include "ui/scene/SceneElementStarling.h"

#include "engine/settings/Settings.h"
#include "platform/display/Quad.h"
#include "platform/display/Touch.h"

namespace ravelo {

void SceneElementStarling::addModalFon() {
  if (_modalFon) return;
  _modalFon = addChildAt(std::make_shared<Quad>(1, 1, 0x000000), 0);
  _modalFon->name = "modalFon";
  _modalFon->setAlpha(SHADE);
  _modalFon->addEventListener(NodeEvent::TOUCH,
                              listener([](const Event& event) { TouchEvent::of(event).stopPropagation(); }));
  alignModalFon();
}

void SceneElementStarling::alignModalFon() {
  if (!_modalFon) return;
  _modalFon->setScaleX(Settings::SCENE_WIDTH());
  _modalFon->setScaleY(Settings::SCENE_HEIGHT());
}

}  // namespace ravelo
