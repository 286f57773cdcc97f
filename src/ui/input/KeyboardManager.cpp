#include "ui/input/KeyboardManager.h"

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

void KeyboardManager::onKeyDown(const Event& event) {
  auto& key = KeyEvent::of(event);
  const bool isBack = key.keyCode == Key::BACK, hasPopup = PopupManager::isNowPopupDisplayed();
  if (isBack || hasPopup) event.stopImmediatePropagation();
  if (!isBack) return;

  key.preventDefault();
  if (hasPopup)
    PopupManager::sendActionTypeToCurrentPopup(UIContainer::Action::HIDE);
  else
    Framework::dispatchEventWith(FwEventType::BACK_KEY_PRESSED);
}

void KeyboardManager::onKeyUp(const Event& event) {
  if (!PopupManager::isNowPopupDisplayed()) return;
  event.stopImmediatePropagation();
  const int code = KeyEvent::of(event).keyCode;
  if (code == Key::ENTER || code == Key::SPACE)
    PopupManager::sendActionTypeToCurrentPopup(UIContainer::Action::DEFAULT);
}

}  // namespace ravelo
