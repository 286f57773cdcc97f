/*
 * A button that shows one of four pictures according to its state and tells of each change by
 * events. Touches reach onTouch(), which sets the state first and dispatches afterwards, so
 * listeners already see the new one. Hiding it with show() or taking it off the stage goes through
 * leave(), which returns it to rest.
 */
#include "ui/layout/SimpleButtonStarling.h"

#include <cstddef>
#include <string>
#include <utility>

#include "engine/log/Debug.h"
#include "platform/controls/Press.h"
#include "platform/display/Image.h"
#include "platform/display/Touch.h"
#include "ui/layout/SBuilder.h"

namespace ravelo {

namespace {

// In the order of State, whose values index _pictures: DOWN is 2, so it shows "_down".
constexpr std::string_view ENDINGS[] = {"_up", "_over", "_down", "_dragged"};

}  // namespace

SimpleButtonStarling::SimpleButtonStarling(std::string_view pictures) {
  for (std::size_t state = 0; state < _pictures.size(); ++state) {
    const auto picture = std::string(pictures).append(ENDINGS[state]);
    const auto texture = SBuilder::texture(picture);
    if (!texture) Debug::warn("SimpleButtonStarling::_constructor - not found texture " + picture);
    _pictures[state] = addChild(std::make_shared<Image>(texture));
  }
  changeState(State::UP);
  setOneTarget(true);
  setHandCursor(true);
  addEventListener(NodeEvent::TOUCH, listener(&SimpleButtonStarling::onTouch));
  addEventListener(NodeEvent::REMOVED_FROM_STAGE, listener(&SimpleButtonStarling::leave));
}

void SimpleButtonStarling::changeState(State state) {
  _state = state;
  for (std::size_t i = 0; i < _pictures.size(); ++i)
    _pictures[i]->setVisible(i == static_cast<std::size_t>(state));
}

// The state is UP before the event goes out, so a listener that causes a second leave() finds
// nothing left to do.
void SimpleButtonStarling::leave() {
  if (_state == State::UP) return;
  const bool wasDragged = _state == State::DRAGGED;
  changeState(State::UP);
  dispatchEventWith(wasDragged ? DRAG_FINISHED : MOUSE_OUT);
}

void SimpleButtonStarling::show(bool visible) {
  if (!visible) leave();
  setVisible(visible);
}

// What hears these may end the button: nothing of it is touched after the last of them.
void SimpleButtonStarling::onTouch(const Event& event) {
  // Holds the button until the method returns, since a listener may drop its last owner while
  // further events are still due.
  const auto life = shared_from_this();
  const Touch* touch = TouchEvent::of(event).touchOn(*this);
  if (!touch) {
    if (_state == State::UP) return;
    changeState(State::UP);
    return dispatchEventWith(MOUSE_OUT);
  }
  // Read now, because changeState() below overwrites it.
  const bool wasDragged = _state == State::DRAGGED;
  switch (touch->phase) {
    case TouchPhase::HOVER:
      if (_state == State::OVER) return;
      changeState(State::OVER);
      return dispatchEventWith(MOUSE_OVER);
    case TouchPhase::BEGAN:
      changeState(State::DOWN);
      return dispatchEventWith(MOUSE_DOWN);
    case TouchPhase::MOVED:
      changeState(State::DRAGGED);
      return dispatchEventWith(DRAG_STARTED);
    case TouchPhase::ENDED:
      break;
  }
  if (!Press::isOn(*this, *touch)) {
    changeState(State::UP);
    if (!wasDragged) return;
    dispatchEventWith(DRAG_FINISHED);
    return dispatchEventWith(MOUSE_OUT);
  }
  changeState(State::OVER);
  // Pressed, moved once and released on it, the button tells MOUSE_DOWN, DRAG_STARTED, MOUSE_UP,
  // DRAG_FINISHED, CLICK.
  dispatchEventWith(MOUSE_UP);
  if (wasDragged) dispatchEventWith(DRAG_FINISHED);
  dispatchEventWith(CLICK);
}

}  // namespace ravelo
