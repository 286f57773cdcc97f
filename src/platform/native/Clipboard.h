#pragma once

#include <string>

namespace ravelo {

// Puts a text where the player can paste it elsewhere. False if the system has no such place.
bool copyTextToClipboard(const std::string& text);
// The text that was copied last, here or elsewhere; may be empty.
std::string readClipboard();

}  // namespace ravelo
