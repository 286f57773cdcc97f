#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string_view>

#include "base/Lifetime.h"

namespace ravelo {

class UIContainer;

// Takes the keys to where they mean something. Back closes the popup on top; without one,
// FwEventType::BACK_KEY_PRESSED tells of it. Enter and Space press the popup's marked button, Tab and the
// arrows move the mark, and no other key passes it.
class KeyboardManager : public Lifetime {
 public:
  static void catchKeyboard();

  KeyboardManager();

 private:
  void onKeyDown(const Event& event);
  void onKeyUp(const Event& event);

  bool hasSeen(const UIContainer& dialog) const;

  std::map<int, std::weak_ptr<UIContainer>> _pressedOn;  // by the key's code
  std::string_view _lastPressed;                         // by Enter or Space: the name of its class
  std::int64_t _pressedAt = 0, _seenFrom = 0;  // milliseconds: then the player has seen what followed
};

}  // namespace ravelo
