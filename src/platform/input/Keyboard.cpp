/*
 * Translates the system's keys into the game's numbers and passes presses, releases and text on. A
 * press goes to the text receiver first; if that takes the key, listeners get no event and the
 * key's number is kept, so that its release is swallowed too. Other keys reach the listeners
 * through send, whose answer tells whether the system may act. The receiver is held weakly, so one
 * that has been destroyed simply gets nothing.
 */
#include "platform/input/Keyboard.h"

#include <SDL_keyboard.h>

#include <utility>

namespace ravelo {

int Keyboard::codeOf(int systemKey) {
  constexpr std::pair<int, int> CODES[] = {
      {SDLK_BACKSPACE, Key::BACKSPACE},
      {SDLK_TAB, Key::TAB},
      {SDLK_RETURN, Key::ENTER},
      {SDLK_KP_ENTER, Key::ENTER},
      {SDLK_AC_BACK, Key::BACK},
      {SDLK_ESCAPE, Key::BACK},
      {SDLK_PAGEUP, Key::PAGE_UP},
      {SDLK_PAGEDOWN, Key::PAGE_DOWN},
      {SDLK_END, Key::END},
      {SDLK_HOME, Key::HOME},
      {SDLK_LEFT, Key::LEFT},
      {SDLK_UP, Key::UP},
      {SDLK_RIGHT, Key::RIGHT},
      {SDLK_DOWN, Key::DOWN},
      {SDLK_DELETE, Key::DELETE_KEY},
      {SDLK_BACKQUOTE, Key::BACKQUOTE},
  };
  for (const auto& [key, code] : CODES)
    if (key == systemKey) return code;
  // Key 'a' is 97 and becomes 65. The sign '%' is 37, the number of Key::LEFT, and therefore ends
  // as 0 below.
  if (systemKey >= 'a' && systemKey <= 'z') return systemKey - 'a' + 'A';
  // Other signs would have the numbers of arrows and the like.
  return systemKey == ' ' || (systemKey >= '0' && systemKey <= '9') ? systemKey : 0;
}

bool Keyboard::send(std::string_view type, const KeyEvent& event) {
  // Listeners share this one copy, so a preventDefault in a listener can be read here after the
  // dispatch.
  const auto shared = std::make_shared<KeyEvent>(event);
  bool isSystems = false;  // not after an error either: the back key would end the game
  _guard.run([&] {
    dispatchEventWith(type, Value::native(shared));
    isSystems = !shared->isDefaultPrevented;
  });
  return isSystems;
}

bool Keyboard::press(const KeyEvent& event) {
  bool isTaken = false;
  if (const auto receiver = _receiver.lock()) _guard.run([&] { isTaken = receiver->takesKey(event); });
  if (!isTaken) return send(event.isRepeated ? HELD : DOWN, event);
  _takenKeys.insert(event.keyCode);
  return false;
}

// Erasing yields 1 for a key that the receiver took, which skips send and keeps the key from the
// system.
bool Keyboard::release(const KeyEvent& event) {
  return _takenKeys.erase(event.keyCode) == 0 && send(UP, event);
}

void Keyboard::enterText(std::string_view text) {
  if (const auto receiver = _receiver.lock()) _guard.run([&] { receiver->onText(text); });
}

void Keyboard::composeText(std::string_view text) {
  if (const auto receiver = _receiver.lock()) _guard.run([&] { receiver->onComposition(text); });
}

// SDL_StopTextInput would throw away what has been typed since.
void Keyboard::writeTo(const std::shared_ptr<TextReceiver>& receiver) {
  // The new receiver is in place before the old one hears of its loss. Asking again for the same
  // receiver causes no loss.
  const auto before = std::exchange(_receiver, receiver).lock();
  SDL_StartTextInput();
  if (before && before != receiver) before->onFocusLost();
}

void Keyboard::stopWriting() {
  // Locked before the reset, or there would be nobody left to tell. While onFocusLost runs,
  // isWriting is already false.
  const auto receiver = _receiver.lock();
  _receiver.reset();
  SDL_StopTextInput();
  if (receiver) receiver->onFocusLost();
}

void Keyboard::setTextPlace(const Rectangle& place) {
  const SDL_Rect pixels{static_cast<int>(place.x), static_cast<int>(place.y), static_cast<int>(place.width),
                        static_cast<int>(place.height)};
  SDL_SetTextInputRect(&pixels);
}

}  // namespace ravelo
