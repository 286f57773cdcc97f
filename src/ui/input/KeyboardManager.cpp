#include "ui/input/KeyboardManager.h"

#include <utility>

#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "platform/input/Keyboard.h"
#include "platform/loop/Device.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {

void KeyboardManager::catchKeyboard() {
  Run::get<KeyboardManager>();
}

KeyboardManager::KeyboardManager() {
  auto& keyboard = Run::device().keyboard();
  keyboard.addEventListener(Keyboard::DOWN, listener(&KeyboardManager::onKeyDown));
  keyboard.addEventListener(Keyboard::UP, listener(&KeyboardManager::onKeyUp));
}

// A dialog has the keyboard to itself.
void KeyboardManager::onKeyDown(const Event& event) {
  auto& key = KeyEvent::of(event);
  const bool isBack = key.keyCode == Key::BACK;
  const auto dialog = PopupManager::onTop();
  _pressedOn[key.keyCode] = dialog;
  if (isBack || dialog) event.stopImmediatePropagation();
  if (!isBack) return;

  key.preventDefault();
  if (dialog)
    dialog->onBack();
  else
    Framework::dispatchEventWith(FwEventType::BACK_KEY_PRESSED);
}

// A press that has closed something else, such as a message, presses nothing in the dialog behind it.
void KeyboardManager::onKeyUp(const Event& event) {
  const auto dialog = PopupManager::onTop();
  const int code = KeyEvent::of(event).keyCode;
  const auto pressedOn = std::exchange(_pressedOn[code], {}).lock();
  if (!dialog) return;
  event.stopImmediatePropagation();
  if (dialog != pressedOn) return;
  if (code == Key::ENTER || code == Key::SPACE) dialog->onDefault();
}

}  // namespace ravelo
