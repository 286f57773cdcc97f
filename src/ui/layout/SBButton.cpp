#include "ui/layout/SBButton.h"

#include <utility>

#include "platform/controls/Button.h"
#include "platform/controls/Press.h"
#include "platform/display/Container.h"
#include "platform/display/Touch.h"
#include "ui/layout/SimpleButtonStarling.h"

namespace ravelo {

namespace {

constexpr double PRESSED_SCALE = 0.95;
constexpr double GREY = -0.8;

}  // namespace

SBButton::SBButton(const std::shared_ptr<Container>& container, Value data)
    : _container(container), _data(std::move(data)) {
  if (!container) return;
  if (auto* button = dynamic_cast<Button*>(container.get())) {
    button->addEventListener(Button::TRIGGERED, listener(&SBButton::onTriggered));
    return;
  }
  if (dynamic_cast<SimpleButtonStarling*>(container.get())) {
    container->addEventListener(SimpleButtonStarling::CLICK, listener(&SBButton::onTriggered));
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

void SBButton::onTouch(const Event& event) {
  const auto button = container();
  const auto* touch = TouchEvent::of(event).touchOn(*button);
  const bool isOnIt = touch && touch->phase != TouchPhase::HOVER && Press::isOn(*button, *touch);
  const bool isPressed = isOnIt && touch->phase != TouchPhase::ENDED;
  const bool wasPressed = std::exchange(_isPressed, _enable && isPressed);
  if (wasPressed != _isPressed) button->setScale(_isPressed ? PRESSED_SCALE : 1);
  if (!_enable) return;

  // What hears these may end the button.
  if (isOnIt && touch->phase == TouchPhase::BEGAN) return dispatchEventWith(MOUSE_DOWN, _data);
  if (wasPressed && isOnIt && touch->phase == TouchPhase::ENDED) dispatchEventWith(CLICK, _data);
}

}  // namespace ravelo
