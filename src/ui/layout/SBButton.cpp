/*
 * Turns touches on a container into CLICK and MOUSE_DOWN of the SBButton, with its data. The
 * constructor picks the source of clicks by the container's type: two kinds of button tell of
 * their own, and for others onTouch() judges the raw touch. The container is held weakly, so
 * methods look it up anew.
 */
#include "ui/layout/SBButton.h"

#include <utility>

#include "platform/controls/Button.h"
#include "platform/controls/Press.h"
#include "platform/display/Container.h"
#include "platform/display/Touch.h"
#include "ui/input/MouseManager.h"
#include "ui/layout/SimpleButtonStarling.h"

namespace ravelo {

namespace {

constexpr double GREY = -0.8;

}  // namespace

SBButton::SBButton(const std::shared_ptr<Container>& container, Value data)
    : _container(container), _data(std::move(data)) {
  // Listens on this object, not on the container, so the shared listener hears CLICK whichever
  // path raised it.
  MouseManager::addDefaultMouseListenersForButton(this, {CLICK});
  if (!container) return;
  if (auto* button = dynamic_cast<Button*>(container.get())) {
    button->addEventListener(Button::TRIGGERED, listener(&SBButton::onTriggered));
    button->addEventListener(NodeEvent::TOUCH, listener(&SBButton::onPressed));
    return;
  }
  // Its TOUCH listeners must stay, since one of them switches its pictures; plain containers have
  // theirs removed below.
  if (dynamic_cast<SimpleButtonStarling*>(container.get())) {
    container->addEventListener(SimpleButtonStarling::CLICK, listener(&SBButton::onTriggered));
    container->addEventListener(NodeEvent::TOUCH, listener(&SBButton::onPressed));
    return;
  }
  container->setOneTarget(true);
  container->setTouchable(true);
  container->setHandCursor(true);
  container->removeEventListeners(NodeEvent::TOUCH);
  container->addEventListener(NodeEvent::TOUCH, listener(&SBButton::onTouch));
}

void SBButton::setEnabled(bool enabled) {
  _enable = enabled;
  const auto button = container();
  if (!button) return;
  if (auto* control = dynamic_cast<Button*>(button.get())) return control->setEnabled(enabled);
  button->setHandCursor(enabled);
  enabled ? button->clearFilter() : button->setSaturation(GREY);
}

bool SBButton::isVisible() const {
  const auto button = container();
  return button && button->isVisible();
}

void SBButton::setVisible(bool visible) {
  if (const auto button = container()) button->setVisible(visible);
}

void SBButton::onTriggered() {
  if (_enable) dispatchEventWith(CLICK, _data);
}

// What is no click may be the start of a press, so onPressed() looks for a touch in phase BEGAN.
void SBButton::onTouch(const Event& event) {
  Press::isClick(*container(), event, _enable) ? dispatchEventWith(CLICK, _data) : onPressed(event);
}

void SBButton::onPressed(const Event& event) {
  const Touch* touch = TouchEvent::of(event).touchOn(*container(), TouchPhase::BEGAN);
  if (_enable && touch && touch->isOnTarget) dispatchEventWith(MOUSE_DOWN, _data);
}

}  // namespace ravelo
