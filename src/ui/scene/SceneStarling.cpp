#include "ui/scene/SceneStarling.h"

#include <algorithm>
#include <exception>
#include <utility>

#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/events/NextFrameEvent.h"
#include "engine/settings/Settings.h"
#include "engine/transport/Exception.h"
#include "platform/display/RenderTexture.h"
#include "platform/display/Stage.h"
#include "platform/graphics/Window.h"
#include "platform/loop/Device.h"
#include "platform/native/ErrorStack.h"
#include "ui/scene/SceneElementStarling.h"
#include "ui/sound/SoundManager.h"

namespace ravelo {

namespace {

constexpr int BLUR_WIDTH = 6;       // units, in each direction
constexpr double DARK_LIGHT = 0.3;  // what is left of it

SceneStarling& self() {
  return Run::get<SceneStarling>();
}

std::shared_ptr<RenderTexture> canvas() {
  return std::make_shared<RenderTexture>(Run::device().renderer(), Settings::SCENE_WIDTH(),
                                         Settings::SCENE_HEIGHT());
}

// The mean of copies side by side: each covers the earlier ones by its share.
std::shared_ptr<RenderTexture> smear(RenderTexture& picture, double x, double y) {
  auto smeared = canvas();
  for (int copy = 0; copy <= BLUR_WIDTH; ++copy) {
    const double shift = copy - BLUR_WIDTH / 2.0;
    picture.setPosition(shift * x, shift * y);
    picture.setAlpha(1.0 / (copy + 1));
    smeared->stamp(picture);
  }
  return smeared;
}

}  // namespace

SceneStarling::SceneStarling() : _scene(std::make_shared<Container>()) {
  _scene->name = "scene";
  Framework::addEventListener(Device::RESIZE, listener([](const Event&) { alignChildren(); }));
  // After those whose pictures it shows.
  Run::device().addEventListener(Window::PICTURES_LOST, listener(&SceneStarling::castAgain), -1);
}

Container& SceneStarling::scene() {
  const auto& scene = self()._scene;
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
  if (self().isCast(*element)) element->setVisible(false);
}

void SceneStarling::hideChild(SceneElementStarling& element) {
  scene().removeChild(element);
  if (self().isCast(element)) element.setVisible(true);
}

void SceneStarling::unregisterChild(std::string_view name) {
  if (const auto element = scene().childNamed<SceneElementStarling>(name)) hideChild(*element);
}

void SceneStarling::moveElementToLayer(const std::shared_ptr<SceneElementStarling>& element, SceneLayer layer,
                                       int index) {
  const bool isShown = checkChildVisibility(*element);
  hideChild(*element);
  element->layer = layer;
  element->index = index;
  if (isShown) showChild(element);
}

// The cast stays as high as the scene, and in its middle.
void SceneStarling::alignChildren() {
  for (const auto& child : scene().children())
    if (auto* element = dynamic_cast<SceneElementStarling*>(child.get())) element->alignModalFon();
  const auto& picture = self()._castPicture;
  if (!picture) return;
  picture->setScale(Settings::SCENE_HEIGHT() / self()._castHeight);
  picture->setX((Settings::SCENE_WIDTH() - picture->width()) / 2);
}

bool SceneStarling::checkChildVisibility(const SceneElementStarling& element) {
  return element.parent() != nullptr;
}

// The cast.

bool SceneStarling::isCast(const SceneElementStarling& element) const {
  return _castPicture && &element != _castPicture.get() &&
         std::ranges::find(_castedScenes, element.layer) != _castedScenes.end();
}

bool SceneStarling::inCast() {
  return self()._castPicture != nullptr;
}

void SceneStarling::castDo(const std::vector<SceneLayer>& layers, int look) {
  self().cast(layers, look);
  Framework::dispatchEventWith(FwEventType::CAST_DONE,
                               Value::native(std::static_pointer_cast<Container>(self()._castPicture)));
}

void SceneStarling::cast(const std::vector<SceneLayer>& layers, int look) {
  castUndo();
  std::vector<std::shared_ptr<SceneElementStarling>> elements;
  for (const auto& child : scene().children())
    if (const auto element = std::dynamic_pointer_cast<SceneElementStarling>(child);
        element && std::ranges::find(layers, element->layer) != layers.end())
      elements.push_back(element);
  if (elements.empty()) return;
  _castedScenes = layers;
  _castLook = look;
  try {
    capture(elements, look);
  } catch (const std::exception& error) {  // then the dialog stands before the screen itself
    castUndo();
    Exception("cast_error_DL", describeError(error), error.what());
  }
}

void SceneStarling::castAgain() {
  const auto layers = _castedScenes;
  if (inCast()) cast(layers, _castLook);
}

void SceneStarling::capture(const std::vector<std::shared_ptr<SceneElementStarling>>& elements, int look) {
  auto picture = canvas();
  for (const auto& element : elements)
    picture->stamp(*element);
  if (look & BLUR) picture = smear(*smear(*picture, 1, 0), 0, 1);
  if (look & BLACKOUT) picture->fill(0x000000, 1 - DARK_LIGHT);

  // It stands where the topmost of them stood.
  const auto& top = *elements.back();
  _castPicture = std::make_shared<SceneElementStarling>(top.layer, top.index);
  _castPicture->name = "castBitmap";
  _castPicture->setTouchable(false);
  _castPicture->addChild(picture);
  _castHeight = Settings::SCENE_HEIGHT();
  showChild(_castPicture);
  for (const auto& element : elements)
    element->setVisible(false);
  NextFrameEvent(alive([this] { softenSound(inCast()); }));
}

void SceneStarling::castUndo() {
  auto& manager = self();
  const auto picture = std::exchange(manager._castPicture, nullptr);
  if (!picture) return;
  manager.softenSound(false);
  picture->removeFromParent(true);
  for (const auto& child : manager._scene->children())
    if (const auto* element = dynamic_cast<const SceneElementStarling*>(child.get());
        element && std::ranges::find(manager._castedScenes, element->layer) != manager._castedScenes.end())
      child->setVisible(true);
}

void SceneStarling::softenSound(bool softer) {
  if (std::exchange(_isSoundSoft, softer) == softer) return;
  SoundManager::setVolumeLevel(SoundManager::volumeLevel() * (softer ? 0.5 : 2));
}

}  // namespace ravelo
