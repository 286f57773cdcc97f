#include "ui/dialogs/UIContainer.h"

#include <stdexcept>
#include <string>
#include <utility>

#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/settings/Settings.h"
#include "platform/display/Layer.h"
#include "platform/loop/Device.h"
#include "ui/dialogs/PopupManager.h"
#include "ui/resources/ResourcesConfig.h"
#include "ui/scene/SceneElementStarling.h"
#include "ui/scene/SceneStarling.h"
#include "ui/sound/SoundManager.h"

namespace ravelo {

namespace {

constexpr double FADE_TIME = 0.5;

const UIParameters& parametersOf(std::string_view dialog) {
  if (const auto* parameters = ResourcesConfig::dialogParameters(dialog)) return *parameters;
  throw std::logic_error("ResourcesConfig does not say where " + std::string(dialog) + " stands");
}

void playSound(std::string_view name) {
  if (Framework::applicationIsReady()) SoundManager::play(SoundManager::COLLECTION_SOUNDS, name);
}

FrameClock& clock() {
  return Framework::fStarling()->clock();
}

void removeTweens(const Node& node) {
  clock().removeTweens(node);
  if (const auto* container = dynamic_cast<const Container*>(&node))
    for (const auto& child : container->children())
      removeTweens(*child);
}

}  // namespace

struct UIContainer::Instances {
  std::map<std::type_index, std::shared_ptr<UIContainer>> dialogs;
};

std::shared_ptr<UIContainer>& UIContainer::instance(std::type_index dialog) {
  return Run::get<Instances>().dialogs[dialog];
}

UIContainer::UIContainer(Key, std::string_view className, Backdrop backdrop)
    : _parameters(parametersOf(className)),
      _dialog(std::make_shared<SceneElementStarling>(std::string(className), _parameters.scene,
                                                     _parameters.index)) {
  if (backdrop == Backdrop::MODAL) _dialog->addModalFon();
}

UIContainer::~UIContainer() = default;

void UIContainer::create() {
  if (_parameters.persistent) build();
}

void UIContainer::build() {
  if (_content) removeContent();
  initialize();
  if (_content) addEventListeners();
}

void UIContainer::initialize() {
  _content = buildContent();
  if (!_content) return;
  _content->name = "MC";
  alignMC();
  _dialog->addChild(_content);
}

void UIContainer::removeContent() {
  if (!_content) return;
  clock().guard().run([this] { removeEventListeners(); });
  removeTweens(*_content);
  std::exchange(_content, nullptr)->removeFromParent(true);
}

bool UIContainer::isVisible() const {
  return SceneStarling::checkChildVisibility(*_dialog);
}

void UIContainer::show(bool fromPopupManager) {
  _isShow = true;
  if (!fromPopupManager && PopupManager::check(*this)) return PopupManager::showPopup(*this);
  if (_isClosing) {
    finishHiding();
    if (isVisible()) return;  // the popup manager has heard of its end and opened it again
  }

  playSound(soundShow);
  Framework::dispatchEventWith(FwEventType::DIALOG_SHOW_EVENT, className());
  Framework::addEventListener(Device::RESIZE, listener(&UIContainer::onResize));
  SceneStarling::showChild(_dialog);
  if (!_parameters.persistent) {
    try {
      build();
    } catch (...) {
      hide();  // the player must not sit before an empty dialog
      throw;
    }
  }

  if (isShowAnimation() && _content)
    fade(0, 1, [this] { onShowCompleted(); });
  else
    onShowCompleted();
}

void UIContainer::hide(bool fromPopupManager) {
  if (!_isShow) return;
  if (_isClosing) finishHiding();
  _isShow = false;
  _isClosing = true;
  _whenHidden = std::exchange(dialogData.callback, nullptr);

  playSound(soundHide);
  if (!fromPopupManager) PopupManager::removePopupFromDisplayList(*this);
  tellHiding();
  if (!_isClosing) return;  // somebody has opened it again

  if (isShowAnimation() && _content && isVisible())
    fade(1, 0, [this] { finishHiding(); });
  else
    finishHiding();
}

// Whatever a listener throws, the dialog must not stay and block the screen.
void UIContainer::tellHiding() {
  clock().guard().run([this] {
    Framework::dispatchEventWith(FwEventType::DIALOG_HIDE_EVENT, Value::native(shared_from_this()));
  });
}

// Listeners and the callback may open the dialog again, so its own end comes first.
void UIContainer::finishHiding() {
  if (!std::exchange(_isClosing, false)) return;
  const auto whenHidden = std::exchange(_whenHidden, nullptr);
  Framework::removeEventListener(Device::RESIZE, listener(&UIContainer::onResize));
  const bool wasVisible = isVisible();
  if (!_parameters.persistent) removeContent();
  SceneStarling::hideChild(*_dialog);
  onHideCompleted();
  if (wasVisible) tellHiding();
  if (whenHidden) whenHidden();
}

// What fades out can't be pressed any more.
void UIContainer::fade(double from, double to, std::function<void()> whenDone) {
  clock().removeTweens(*_content);
  _content->setTouchable(to > from);
  clock()
      .tween(*_content, FADE_TIME, Ease::IN)
      ->from(Property::ALPHA, from, to)
      .ownedBy(*_content)
      .onComplete(alive(std::move(whenDone)));
}

void UIContainer::onResize() {
  _dialog->alignModalFon();
  if (_content) alignMC();
}

void UIContainer::alignMC() {
  const double sceneWidth = Settings::SCENE_WIDTH(), sceneHeight = Settings::SCENE_HEIGHT();
  _content->setScale(1);
  double width = _content->width(), height = _content->height(), scale = _parameters.scale;
  if (scale == UIParameters::FULL_HEIGHT) scale = height > 0 ? sceneHeight / height : 1;
  if (_parameters.width > 0) width = _parameters.width;
  if (_parameters.height > 0) height = _parameters.height;

  const double freeX = sceneWidth - width * scale, freeY = sceneHeight - height * scale;
  constexpr double PART[] = {0, 0.5, 1};  // of the free room lies before it
  _content->setScale(scale);
  _content->setPosition(
      freeX * PART[static_cast<int>(_parameters.horizontalAlign)] + _parameters.offsetX * scale,
      freeY * PART[static_cast<int>(_parameters.verticalAlign)] + _parameters.offsetY * scale);
}

void UIContainer::doAction(Action action) {
  if (action == Action::HIDE) return hide();
  if (defaultAction) defaultAction();
}

}  // namespace ravelo
