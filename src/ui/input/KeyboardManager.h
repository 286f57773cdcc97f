#pragma once

#include <map>
#include <memory>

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

  std::map<int, std::weak_ptr<UIContainer>> _pressedOn;  // by the key's code
};

}  // namespace ravelo
