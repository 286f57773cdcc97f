#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "base/EventDispatcher.h"
#include "platform/time/Guard.h"

namespace ravelo {

// The keys that the game knows by number. Letters have the code of their capital, digits their own.
namespace Key {
constexpr int BACKSPACE = 8, TAB = 9, ENTER = 13, SPACE = 32, PAGE_UP = 33, PAGE_DOWN = 34, END = 35,
              HOME = 36, LEFT = 37, UP = 38, RIGHT = 39, DOWN = 40, DELETE_KEY = 46;
constexpr int BACK = 0x01000016;  // of a phone; Escape on a desktop
}  // namespace Key

// One press or release, as listeners get it.
struct KeyEvent {
  int keyCode = 0;
  bool ctrlKey = false, altKey = false, shiftKey = false;

  // Keeps the system from doing what it does with this key: the back key leaves the game.
  void preventDefault() { isDefaultPrevented = true; }
  bool isDefaultPrevented = false;

  static KeyEvent& of(const Event& event) { return *event.data.native<KeyEvent>(); }
};

// The keyboard of the device. A held key is pressed again and again.
//
//   keyboard.addEventListener(Keyboard::DOWN, listener(&Panel::onKey));
//   void Panel::onKey(const Event& event) { if (KeyEvent::of(event).keyCode == Key::ENTER) … }
//
// A listener may stop an event for those after it. What is written (with accents, input methods and screen
// keyboards) arrives as text and not as keys.
class Keyboard : public EventDispatcher {
 public:
  static constexpr std::string_view DOWN = "keyDown";
  static constexpr std::string_view UP = "keyUp";
  static constexpr std::string_view TEXT = "textInput";  // data: the text that was entered

  // Asks for text, which opens the screen keyboard of a phone. The rectangle is where it appears, in pixels
  // of the window.
  void startTextInput(int x, int y, int width, int height);
  void stopTextInput();
  bool isTextInputActive() const { return _isTextInputActive; }

  // From the loop, or from a test. They return whether the system may do what it does with the key.
  bool press(KeyEvent event) { return send(DOWN, event); }
  bool release(KeyEvent event) { return send(UP, event); }
  void enterText(std::string_view text) {
    _guard.run([&] { dispatchEventWith(TEXT, text); });
  }
  void setGuard(const Guard& guard) { _guard = guard; }

  // The game's number for a key of the system; 0 for keys that the game has no use for.
  static int codeOf(int systemKey);

 private:
  bool send(std::string_view type, const KeyEvent& event);

  Guard _guard;
  bool _isTextInputActive = false;
};

}  // namespace ravelo
