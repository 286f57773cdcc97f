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
  };
  for (const auto& [key, code] : CODES)
    if (key == systemKey) return code;
  if (systemKey >= 'a' && systemKey <= 'z') return systemKey - 'a' + 'A';
  return systemKey >= ' ' && systemKey < 127 ? systemKey : 0;
}

bool Keyboard::send(std::string_view type, const KeyEvent& event) {
  const auto shared = std::make_shared<KeyEvent>(event);
  bool isSystems = false;  // not after an error either: the back key would end the game
  _guard.run([&] {
    dispatchEventWith(type, Value::native(shared));
    isSystems = !shared->isDefaultPrevented;
  });
  return isSystems;
}

void Keyboard::startTextInput(int x, int y, int width, int height) {
  const SDL_Rect place{x, y, width, height};
  SDL_SetTextInputRect(&place);
  SDL_StartTextInput();
  _isTextInputActive = true;
}

void Keyboard::stopTextInput() {
  SDL_StopTextInput();
  _isTextInputActive = false;
}

}  // namespace ravelo
