/*
 * Hides or shows the system's cursor and switches it between arrow and hand, making each on first
 * need and keeping it until the Pointer is destroyed.
 */
#include "platform/input/Pointer.h"

#include <SDL.h>

namespace ravelo {

void Pointer::Free::operator()(SDL_Cursor* cursor) const {
  SDL_FreeCursor(cursor);
}

Pointer::Pointer() = default;
Pointer::~Pointer() = default;

void Pointer::hide() {
  SDL_ShowCursor(SDL_DISABLE);
}
void Pointer::show() {
  SDL_ShowCursor(SDL_ENABLE);
}

void Pointer::update(bool isHand) {
  if (isHand == _isHand) return;
  // Stored even if no cursor can be made below; the next attempt then comes with the next change.
  _isHand = isHand;
  auto& cursor = isHand ? _hand : _arrow;
  if (!cursor)
    cursor.reset(SDL_CreateSystemCursor(isHand ? SDL_SYSTEM_CURSOR_HAND : SDL_SYSTEM_CURSOR_ARROW));
  if (cursor) SDL_SetCursor(cursor.get());
}

}  // namespace ravelo
