#include "ui/dialogs/UIContainer.h"

#include <algorithm>
#include <map>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/events/NextFrameEvent.h"
#include "engine/settings/Settings.h"
#include "engine/transport/Exception.h"
#include "platform/display/Container.h"
#include "platform/display/Quad.h"
#include "platform/display/Touch.h"
#include "platform/display/TouchRouter.h"
#include "platform/loop/Device.h"
#include "platform/time/FrameClock.h"
#include "ui/scene/SceneElementStarling.h"
#include "ui/scene/SceneStarling.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

constexpr double SHADE_TIME = 0.2;

const std::vector<SceneLayer> BEHIND_DIALOGS = {SceneLayer::BACKGROUND, SceneLayer::BACKGROUND_OVER,
                                                SceneLayer::PRIMARY, SceneLayer::PRIMARY_OVER};

void playSound(std::string_view name) {
  if (Framework::applicationIsReady()) SoundManager::play(SoundManager::COLLECTION_SOUNDS, name);
}

void removeTweens(const Node& node) {
  frames().removeTweens(node);
  if (const auto* container = dynamic_cast<const Container*>(&node))
    for (const auto& child : container->children())
      removeTweens(*child);
}

}  // namespace

struct UIContainer::All : Lifetime {
  std::map<std::type_index, std::shared_ptr<UIContainer>> instances;
  std::vector<std::shared_ptr<UIContainer>> open;    // what is on the scene stays alive
  std::vector<std::shared_ptr<UIContainer>> closed;  // in this frame: whoever did it may be at work in it
  int count = 0;                                     // that have opened
};

std::shared_ptr<UIContainer>& UIContainer::instance(std::type_index dialog) {
  return Run::get<All>().instances[dialog];
}

UIContainer::UIContainer(const UIParameters& place, Backdrop backdrop)
    : soundShow(SoundNames::WINDOW_OPEN),
      soundHide(SoundNames::WINDOW_CLOSE),
      sight(TouchRouter::SIGHT),
      _place(place),
      _backdrop(backdrop),
      _dialog(std::make_shared<SceneElementStarling>(place.scene, place.index)) {
  if (backdrop == CLEAR) return;
  _dialog->addModalFon();
  showTime = FwEffect::LEAP_IN.seconds();
  hideTime = FwEffect::LEAP_OUT.seconds();
}

UIContainer::~UIContainer() = default;

std::shared_ptr<Container> UIContainer::buildContent() {
  return std::make_shared<Container>();
}

void UIContainer::build() {
  _content = buildContent();
  if (!_content) throw std::runtime_error(std::string(_className) + " has no content");
  _content->name = "MC";
  _aligned = {_content->x(), _content->y()};
  _look = {};  // it may have gone out smaller
  alignMC();
  _dialog->addChild(_content);
  initialize();
}

void UIContainer::removeContent() {
  if (!_content) return;
  removeTweens(*_content);
  std::exchange(_content, nullptr)->removeFromParent(true);
  if (const auto still = std::exchange(_still, nullptr)) still->removeFromParent(true);
}

std::shared_ptr<Container> UIContainer::keepStill(std::shared_ptr<Container> part) {
  if (part) {
    _still = _dialog->addChildAt(std::make_shared<Container>(), _dialog->indexOf(*_content));
    _still->addChild(part);
    alignMC();
  }
  return part;
}

void UIContainer::onTouchBeside(std::function<void()> action) {
  const auto& shade = _dialog->modalFon();
  shade->addEventListener(NodeEvent::TOUCH,
                          listener([&shade = *shade, action = std::move(action)](const Event& event) {
                            if (TouchEvent::of(event).touchOn(shade, TouchPhase::BEGAN)) action();
                          }));
}

bool UIContainer::isVisible() const {
  return SceneStarling::checkChildVisibility(*_dialog);
}

void UIContainer::show() {
  if (_isClosing) finishHiding();
  if (std::exchange(_isOpen, true)) return;
  Run::get<All>().open.push_back(shared_from_this());
  fetch(alive([this](bool isThere) {
    if (_isOpen) isThere ? open() : hide();
  }));
}

void UIContainer::open() {
  // A press on one never means the next one, though it may look the same.
  _dialog->name = std::string(_className) + " " + std::to_string(++Run::get<All>().count);
  playSound(soundShow);
  Framework::dispatchEventWith(FwEventType::DIALOG_SHOW_EVENT, _className);
  Framework::addEventListener(Device::RESIZE, listener(&UIContainer::onResize));
  if (_backdrop == CAST) SceneStarling::castDo(BEHIND_DIALOGS, SceneStarling::BLUR);
  SceneStarling::showChild(_dialog);
  try {
    build();
  } catch (const std::exception& error) {
    Exception("general", "The dialog " + std::string(_className) + " can't be built", error);
    hide();  // the player must not sit before an empty dialog
    throw;
  }
  if (_isOpen) comeIn();
}

void UIContainer::hide() {
  if (!std::exchange(_isOpen, false)) return;
  _isClosing = true;
  const bool wasSeen = isVisible();
  if (wasSeen) {
    playSound(soundHide);
    frames().guard().run([this] { onHide(); });
  }
  std::exchange(_keptOpen, {});
  if (const auto whenClosing = std::exchange(_whenClosing, nullptr)) whenClosing();
  if (wasSeen) tellHiding();
  if (_isClosing) goOut();  // else somebody has opened it again
}

std::shared_ptr<void> UIContainer::hold() {
  show();
  if (auto held = _held.lock()) return held;
  const std::shared_ptr<void> held(this, [weak = weak_from_this()](void*) {
    if (const auto dialog = weak.lock()) dialog->hide();
  });
  _held = held;
  return held;
}

void UIContainer::bringOnTop() {
  if (auto* parent = _dialog->parent()) parent->addChild(_dialog);
}

void UIContainer::interactionTurnOn() {
  if (_content) _content->setTouchable(true);
}
void UIContainer::interactionTurnOff() {
  if (_content) _content->setTouchable(false);
}

// Whatever a listener throws, the dialog must not stay and block the screen.
void UIContainer::tellHiding() {
  frames().guard().run([this] {
    Framework::dispatchEventWith(FwEventType::DIALOG_HIDE_EVENT, Value::native(shared_from_this()));
  });
}

// Listeners and the callback may open the dialog again, so its own end comes first.
void UIContainer::finishHiding() {
  if (!std::exchange(_isClosing, false)) return;
  auto& all = Run::get<All>();
  all.closed.push_back(shared_from_this());
  std::erase(all.open, all.closed.back());
  NextFrameEvent(all.alive([&all] { all.closed.clear(); }));
  const auto whenClosed = std::exchange(_whenClosed, nullptr);

  const bool wasSeen = isVisible();
  frames().removeTweens(*this);
  removeContent();
  silence();
  SceneStarling::hideChild(*_dialog);
  if (wasSeen) {
    frames().guard().run([this] { onHideCompleted(); });
    tellHiding();
  }
  if (whenClosed) whenClosed();
}

// Its shade follows.
void UIContainer::comeIn() {
  if (_backdrop != CLEAR) Run::device().touches().onCovered(sight);
  const auto* named = FwEffect::find(_place.showEffect);
  if (!_content || (!named && showTime <= 0)) return onShowCompleted();
  if (const auto& shade = _dialog->modalFon())
    frames()
        .tween(*shade, SHADE_TIME)
        ->from(Property::ALPHA, 0, SceneElementStarling::SHADE)
        .ownedBy(*_content);
  if (!named) return play(FwEffect::LEAP_IN, showTime, [this] { onShowCompleted(); });
  interactionTurnOff();
  play(*named, named->seconds(), [this] {
    interactionTurnOn();
    onShowCompleted();
  });
}

// From wherever it is: it may still be coming in. What goes out can't be pressed any more.
void UIContainer::goOut() {
  const auto* named = FwEffect::find(_place.hideEffect);
  const double seconds = named ? named->seconds() : hideTime;
  frames().removeTweens(*this);
  if (seconds <= 0 || !_content) return finishHiding();
  interactionTurnOff();
  if (const auto& shade = _dialog->modalFon())
    frames().tween(*shade, seconds)->to(Property::ALPHA, 0).ownedBy(*_content);
  play(named ? *named : FwEffect::LEAP_OUT, seconds, [this] { finishHiding(); });
}

void UIContainer::play(const FwEffect& effect, double seconds, const std::function<void()>& whenDone) {
  auto start = _look;
  start.alpha = _content->alpha();
  const double below = Settings::SCENE_HEIGHT() - (_aligned.y - _look.y);
  const auto step = [this, &effect, start, below](double progress) {
    _look = effect.at(progress * effect.seconds(), start, below);
    _content->setAlpha(_look.alpha);
    alignMC();
  };
  step(0);
  frames().tween(*this, seconds)->ownedBy(*_content).onUpdate(step).onComplete(whenDone);
}

void UIContainer::onResize() {
  if (_content) alignMC();
}

// Content that has moved away from its place, as a panel does that slides out, keeps that distance.
void UIContainer::alignMC() {
  const double sceneWidth = Settings::SCENE_WIDTH(), sceneHeight = Settings::SCENE_HEIGHT();
  const double movedX = _content->x() - _aligned.x, movedY = _content->y() - _aligned.y;
  double width = _place.width, height = _place.height, scale = _place.scale;
  if (width <= 0 || height <= 0 || scale == UIParameters::FULL_HEIGHT) {
    _content->setScale(1);
    const double measured = _content->height();
    if (scale == UIParameters::FULL_HEIGHT) scale = measured > 0 ? sceneHeight / measured : 1;
    if (width <= 0) width = _content->width();
    if (height <= 0) height = measured;
  }

  constexpr double PART[] = {0, 0.5, 1};  // of the free room lies before it
  const double x = (sceneWidth - width * scale) * PART[static_cast<int>(_place.horizontalAlign)],
               y = (sceneHeight - height * scale) * PART[static_cast<int>(_place.verticalAlign)];
  _aligned = {x + _place.offsetX * scale + width * scale * (1 - _look.scaleX) / 2,
              y + _place.offsetY * scale + height * scale * (1 - _look.scaleY) / 2 + _look.y};
  _content->setScaleX(scale * _look.scaleX);
  _content->setScaleY(scale * _look.scaleY);
  _content->setPosition(_aligned.x + movedX, _aligned.y + movedY);
  if (!_still) return;
  _still->setScale(scale);
  _still->setPosition(x + _place.offsetX * scale, y + _place.offsetY * scale);
}

}  // namespace ravelo
