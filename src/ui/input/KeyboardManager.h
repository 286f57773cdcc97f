#pragma once

#include <map>
#include <memory>
#include <string_view>

#include "base/EventDispatcher.h"
#include "base/Lifetime.h"

namespace ravelo {

class UIContainer;

// Takes the keys to where they mean something. Back closes the popup on top; without one,
// FwEventType::BACK_KEY_PRESSED tells of it. Enter and Space press the popup's marked button, Tab and the
// arrows move the mark, and no other key passes it. Where none is open, eventDispatcher() tells of all but
// back.
class KeyboardManager : public Lifetime {
 public:
  static constexpr std::string_view EVENT_PRESSED = "KeyboardManager::EVENT_PRESSED";  // its code
  // {"keyCode", "count"}: how often it has come since the key was let go last.
  static constexpr std::string_view EVENT_DOWN = "KeyboardManager::EVENT_DOWN";
  static constexpr std::string_view EVENT_UP = "KeyboardManager::EVENT_UP";  // its code

  static void catchKeyboard();
  static EventDispatcher& eventDispatcher();

  KeyboardManager();

 private:
  void onKeyDown(const Event& event);
  void onKeyHeld(const Event& event);
  void onKeyUp(const Event& event);
  void tellDown(int keyCode);

  EventDispatcher _events;
  std::map<int, std::weak_ptr<UIContainer>> _pressedOn;  // by the key's code
  std::map<int, int> _counts;                            // of EVENT_DOWN, the same way
};

}  // namespace ravelo
