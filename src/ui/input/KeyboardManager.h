#pragma once

#include "base/Lifetime.h"

namespace ravelo {

// Takes the keys to where they mean something. Back closes the popup on top; without one,
// FwEventType::BACK_KEY_PRESSED tells of it. Enter and Space are the popup's, and no other key passes it.
class KeyboardManager : public Lifetime {
 public:
  static void catchKeyboard();

  KeyboardManager();

 private:
  void onKeyDown(const Event& event);
  void onKeyUp(const Event& event);
};

}  // namespace ravelo
