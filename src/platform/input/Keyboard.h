#pragma once

#include <memory>
#include <set>
#include <string_view>

#include "base/EventDispatcher.h"
#include "platform/geometry/Rectangle.h"
#include "platform/time/Guard.h"

namespace ravelo {

// The keys that the game knows by number. Letters have the code of their capital, digits their own.
namespace Key {
constexpr int BACKSPACE = 8, TAB = 9, ENTER = 13, SPACE = 32, PAGE_UP = 33, PAGE_DOWN = 34, END = 35,
              HOME = 36, LEFT = 37, UP = 38, RIGHT = 39, DOWN = 40, DELETE_KEY = 46, BACKQUOTE = 192;
constexpr int BACK = 0x01000016;  // of a phone; Escape on a desktop
}  // namespace Key

// One press or release, as listeners get it.
struct KeyEvent {
  int keyCode = 0;
  bool ctrlKey = false, altKey = false, shiftKey = false;
  bool isRepeated = false;  // by the system, since it is held

  // Keeps the system from doing what it does with this key: the back key leaves the game.
  void preventDefault() { isDefaultPrevented = true; }
  bool isDefaultPrevented = false;

  static KeyEvent& of(const Event& event) { return *event.data.native<KeyEvent>(); }
};

// Whoever is written into. It hears of everything before all others.
class TextReceiver {
 public:
  virtual ~TextReceiver() = default;
  // A press. Nobody else hears of a key that it takes.
  virtual bool takesKey(const KeyEvent& key) = 0;
  // From keys, an input method or the screen's keyboard.
  virtual void onText(std::string_view text) = 0;
  // What an input method is putting together; empty when it is done or has given up.
  virtual void onComposition(std::string_view text) = 0;
  virtual void onFocusLost() = 0;
};

// The keyboard of the device. A held key is one press, except for whoever is written into; HELD tells of the
// rest.
//
//   keyboard.addEventListener(Keyboard::DOWN, listener(&Panel::onKey));
//   void Panel::onKey(const Event& event) { if (KeyEvent::of(event).keyCode == Key::ENTER) … }
//
// A listener may stop an event for those after it. What is written (with accents, input methods and screen
// keyboards) arrives as text and not as keys, at the one place that has asked for it; TextInput does.
class Keyboard : public EventDispatcher {
 public:
  static constexpr std::string_view DOWN = "keyDown";
  static constexpr std::string_view HELD = "keyHeld";
  static constexpr std::string_view UP = "keyUp";

  // Asks for text, which opens the screen keyboard of a phone. Whoever had it before loses it.
  void writeTo(const std::shared_ptr<TextReceiver>& receiver);
  void stopWriting();
  bool isWriting() const { return !_receiver.expired(); }
  // Where the text appears, in pixels of the window: nothing shall cover that place.
  void setTextPlace(const Rectangle& place);

  // From the loop, or from a test. They return whether the system may do what it does with the key.
  bool press(const KeyEvent& event);
  bool release(const KeyEvent& event);
  void enterText(std::string_view text);
  void composeText(std::string_view text);
  void setGuard(const Guard& guard) { _guard = guard; }

  // The game's number for a key of the system; 0 for keys that the game has no use for.
  static int codeOf(int systemKey);

 private:
  bool send(std::string_view type, const KeyEvent& event);

  Guard _guard;
  std::weak_ptr<TextReceiver> _receiver;
  std::set<int> _takenKeys;  // by the receiver, and still held
};

}  // namespace ravelo
