#include "platform/native/Clipboard.h"

#include <SDL_clipboard.h>
#include <SDL_stdinc.h>

#include <memory>

namespace ravelo {

bool copyTextToClipboard(const std::string& text) {
  return SDL_SetClipboardText(text.c_str()) == 0;
}

std::string readClipboard() {
  const std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), &SDL_free);
  return text ? text.get() : "";
}

}  // namespace ravelo
