#pragma once

#include <span>
#include <string>

namespace ravelo {

// tables OUT CONTENT
// Puts the tables, levels and texts of CONTENT together as the game reads them: JSON, and AMF packed by zlib.
void makeTables(std::span<const std::string> arguments);

}  // namespace ravelo
