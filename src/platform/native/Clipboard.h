#pragma once

#include <string>

namespace ravelo {

// Puts a text where the player can paste it elsewhere. False if the system has no such place.
bool copyToClipboard(const std::string& text);

}  // namespace ravelo
