#include "ui/layout/SBButton.h"

#include <utility>

#include "platform/display/Container.h"
#include "platform/display/Touch.h"

namespace ravelo {

namespace {

constexpr double PRESSED_SCALE = 0.95;
constexpr double GREY = -0.8;

}  // namespace

SBButton::SBButton(const std::shared_ptr<Container>& container, Value data)
    : _container(container), _data(std::move(data)) {
  if (!container) return;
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

void SBButton::onTouch(const Event& event) {
  const auto button = container();
  const auto* touch = TouchEvent::of(event).touchOn(*button);
  const bool isPressed =
      touch && (touch->phase == TouchPhase::BEGAN || (_isPressed && touch->phase == TouchPhase::MOVED));
  const bool wasPressed = std::exchange(_isPressed, _enable && isPressed);
  if (wasPressed != _isPressed) button->setScale(_isPressed ? PRESSED_SCALE : 1);
  if (!_enable) return;

  // What hears these may end the button.
  if (_isPressed && !wasPressed) return dispatchEventWith(MOUSE_DOWN, _data);
  if (wasPressed && touch && touch->phase == TouchPhase::ENDED) dispatchEventWith(CLICK, _data);
}

}  // namespace ravelo
