/*
 * Empties SDL's event queue on each poll and turns the events into calls on the device, its
 * keyboard and its touch router. poll passes each event to handle, which chooses by type. A reset
 * of the graphics device is treated out of turn: poll looks ahead for it and restores the window
 * before the event in hand is handled. The result comes back as a notice, not as an exception.
 */
#include "platform/loop/SystemInput.h"

#include <SDL_keyboard.h>

#include <exception>

#include "platform/display/TouchRouter.h"
#include "platform/graphics/Window.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

void restorePictures(Device& device) {
  std::exception_ptr problem;
  try {
    device.window()->restoreContext();
  } catch (...) {
    problem = std::current_exception();
  }
  // Nothing is thrown from here, so the remaining events are still polled. Listeners hear of the
  // lost pictures when notices are next delivered, and only if the context could be restored.
  device.notices().post([&device, problem] {
    if (problem) std::rethrow_exception(problem);  // which is reported
    device.dispatchEventWith(Window::PICTURES_LOST);
  });
}

}  // namespace

// On a desktop the system begins with text input, and an input method would take the game's keys.
SystemInput::SystemInput(Device& device) : _device(device) {
  SDL_StopTextInput();
}

void SystemInput::poll() {
  SDL_Event event;
  while (SDL_PollEvent(&event)) {
    // Told last when a phone's player comes back, and without it nothing that he does can be drawn.
    if (SDL_HasEvent(SDL_RENDER_DEVICE_RESET)) {
      // Removes every reset still queued, so that one look ahead leads to one restoration and the
      // switch in handle does not repeat it.
      SDL_FlushEvent(SDL_RENDER_DEVICE_RESET);
      restorePictures(_device);
    }
    handle(event);
  }
}

void SystemInput::handle(const SDL_Event& event) {
  // SDL numbers key down, key up, text editing and text input in a row, so this range covers all
  // four.
  if (event.type >= SDL_KEYDOWN && event.type <= SDL_TEXTINPUT) _device.touches().catchUp();
  switch (event.type) {
    case SDL_QUIT:
      return _device.exit();
    case SDL_RENDER_DEVICE_RESET:
      return restorePictures(_device);
    case SDL_WINDOWEVENT:
      return handleWindow(event.window);
    case SDL_APP_WILLENTERBACKGROUND:
      return _device.setActive(false);
    case SDL_APP_DIDENTERFOREGROUND:
      return _device.setActive(true);
    case SDL_DROPTEXT:
    case SDL_DROPFILE:  // phones hand over links to the game like this
      _device.invoke({event.drop.file});
      // SDL leaves this string to the receiver. invoke has been given a std::string made from it,
      // so it can be freed afterwards.
      return SDL_free(event.drop.file);
    case SDL_KEYDOWN:
    case SDL_KEYUP:
      return handleKey(event.key);
    case SDL_TEXTINPUT:
      return _device.keyboard().enterText(event.text.text);
    case SDL_TEXTEDITING:
      return _device.keyboard().composeText(event.edit.text);
    case SDL_MOUSEMOTION:
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
    case SDL_MOUSEWHEEL:
      return handleMouse(event);
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP:
      return handleFinger(event.tfinger);
  }
}

void SystemInput::handleWindow(const SDL_WindowEvent& event) {
  switch (event.event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED:
      _device.resize(_device.window()->width(), _device.window()->height());
      return _device.setFullScreen(_device.window()->isFullScreen());
    case SDL_WINDOWEVENT_FOCUS_GAINED:
      return _device.setActive(true);
    case SDL_WINDOWEVENT_FOCUS_LOST:
      return _device.setActive(false);
    case SDL_WINDOWEVENT_LEAVE:
      return _device.touches().push({.kind = PointerInput::Kind::LEAVE, .position = {}});
  }
}

void SystemInput::handleKey(const SDL_KeyboardEvent& event) {
  KeyEvent key;
  key.keyCode = Keyboard::codeOf(event.keysym.sym);
  key.isRepeated = event.repeat;
  if (key.isRepeated && key.keyCode == Key::BACK) return;  // one step at a time
  key.ctrlKey = event.keysym.mod & KMOD_CTRL;
  key.altKey = event.keysym.mod & KMOD_ALT;
  key.shiftKey = event.keysym.mod & KMOD_SHIFT;
  if (event.type == SDL_KEYUP) {
    _device.keyboard().release(key);
  } else if (_device.keyboard().press(key) && key.keyCode == Key::BACK) {
    // press runs first for BACK as well, and its result decides whether the key still asks to
    // exit. EXITING is raised then, and a listener can prevent the end.
    _device.exit();
  }
}

void SystemInput::handleMouse(const SDL_Event& event) {
  using Kind = PointerInput::Kind;
  const auto push = [this](Kind kind, double x, double y, double notches = 0) {
    // SDL gives mouse positions in window units, which differ from pixels on high-density
    // displays.
    _device.touches().push(
        {.kind = kind, .position = _device.window()->toPixels({x, y}), .notches = notches});
  };
  // What fingers do is reported a second time as a mouse.
  if (event.type == SDL_MOUSEMOTION) {
    if (event.motion.which != SDL_TOUCH_MOUSEID) push(Kind::MOVE, event.motion.x, event.motion.y);
  } else if (event.type == SDL_MOUSEWHEEL) {
    if (event.wheel.which != SDL_TOUCH_MOUSEID)
      push(Kind::WHEEL, event.wheel.mouseX, event.wheel.mouseY, event.wheel.preciseY);
  } else if (event.button.which != SDL_TOUCH_MOUSEID && event.button.button == SDL_BUTTON_LEFT) {
    push(event.type == SDL_MOUSEBUTTONDOWN ? Kind::DOWN : Kind::UP, event.button.x, event.button.y);
  }
}

void SystemInput::handleFinger(const SDL_TouchFingerEvent& event) {
  using Kind = PointerInput::Kind;
  // The reverse case: a mouse reported as a finger, which handleMouse already covers.
  if (event.touchId == SDL_MOUSE_TOUCHID) return;
  const Kind kind = event.type == SDL_FINGERDOWN ? Kind::DOWN
                    : event.type == SDL_FINGERUP ? Kind::UP
                                                 : Kind::MOVE;
  // Finger positions are fractions of the window: 0.5 across a width of 1920 is pixel 960.
  _device.touches().push({.kind = kind,
                          .position = {event.x * static_cast<double>(_device.width()),
                                       event.y * static_cast<double>(_device.height())},
                          .finger = event.fingerId});
}

}  // namespace ravelo
