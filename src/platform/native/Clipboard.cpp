#include "platform/native/Clipboard.h"

#include <SDL_clipboard.h>

namespace ravelo {

bool copyToClipboard(const std::string& text) {
  return SDL_SetClipboardText(text.c_str()) == 0;
}

}  // namespace ravelo
