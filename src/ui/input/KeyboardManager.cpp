#include "ui/input/KeyboardManager.h"

#include <utility>

#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "platform/display/TouchRouter.h"
#include "platform/input/Keyboard.h"
#include "platform/loop/Device.h"
#include "ui/dialogs/GamePreloader.h"
#include "ui/dialogs/PopupManager.h"
#include "ui/scene/SceneElementStarling.h"

namespace ravelo {

namespace {

// Whom the keys are for. While the game waits for something, that is only a message above the overlay.
std::shared_ptr<UIContainer> receiver() {
  const auto dialog = PopupManager::onTop();
  auto& busy = GamePreloader::getInstance();
  const bool isCovered = busy.isVisible() && !(dialog && dialog->dialog()->key() > busy.dialog()->key());
  return isCovered ? busy.shared_from_this() : dialog;
}

int stepOf(const KeyEvent& key) {
  const bool isBackwards =
      key.keyCode == Key::LEFT || key.keyCode == Key::UP || (key.keyCode == Key::TAB && key.shiftKey);
  const bool isForwards = key.keyCode == Key::RIGHT || key.keyCode == Key::DOWN || key.keyCode == Key::TAB;
  return isBackwards ? -1 : isForwards ? 1 : 0;
}

}  // namespace

void KeyboardManager::catchKeyboard() {
  Run::get<KeyboardManager>();
}

EventDispatcher& KeyboardManager::eventDispatcher() {
  return Run::get<KeyboardManager>()._events;
}

KeyboardManager::KeyboardManager() {
  auto& keyboard = Run::device().keyboard();
  keyboard.addEventListener(Keyboard::DOWN, listener(&KeyboardManager::onKeyDown));
  keyboard.addEventListener(Keyboard::HELD, listener(&KeyboardManager::onKeyHeld));
  keyboard.addEventListener(Keyboard::UP, listener(&KeyboardManager::onKeyUp));
}

// A dialog has the keyboard to itself. Back closes it in any case, and counts as a press as Enter does: what
// comes back then answers it.
void KeyboardManager::onKeyDown(const Event& event) {
  auto& key = KeyEvent::of(event);
  const bool isBack = key.keyCode == Key::BACK;
  const bool isEnter = key.keyCode == Key::ENTER || key.keyCode == Key::SPACE;
  const auto dialog = receiver();
  const bool isMeant =
      dialog && (isBack || isEnter) && Run::device().touches().pressByKeyboard(dialog->dialog()->name);
  _pressedOn[key.keyCode] = isEnter && isMeant ? dialog : nullptr;
  if (isBack || dialog) event.stopImmediatePropagation();
  if (const int step = stepOf(key); dialog && step != 0) dialog->moveMark(step);
  if (!isBack) {
    if (!dialog) tellDown(key.keyCode);
    return;
  }
  key.preventDefault();
  if (dialog)
    dialog->onBack();
  else
    Framework::dispatchEventWith(FwEventType::BACK_KEY_PRESSED);
}

void KeyboardManager::onKeyHeld(const Event& event) {
  const int code = KeyEvent::of(event).keyCode;
  if (!receiver() && _counts.contains(code)) tellDown(code);
}

void KeyboardManager::tellDown(int keyCode) {
  const int count = ++_counts[keyCode];
  if (count == 1) _events.dispatchEventWith(EVENT_PRESSED, keyCode);
  _events.dispatchEventWith(EVENT_DOWN, Value::map({{"keyCode", keyCode}, {"count", count}}));
}

// A press that has closed something else, such as a message, presses nothing in the dialog behind it.
void KeyboardManager::onKeyUp(const Event& event) {
  const auto dialog = receiver();
  const int code = KeyEvent::of(event).keyCode;
  const auto pressedOn = std::exchange(_pressedOn[code], {}).lock();
  _counts.erase(code);
  if (!dialog) return _events.dispatchEventWith(EVENT_UP, code);
  event.stopImmediatePropagation();
  if (dialog == pressedOn) dialog->onDefault();
}

}  // namespace ravelo
