#pragma once

#include <span>
#include <string>

namespace ravelo {

// check OUT CONTENT PACK...: things of the game consist of parts in several tables and folders. Whoever adds
// one and forgets a part hears of it here, in a line that names the file, and not from a player.
void checkReferences(std::span<const std::string> arguments);

}  // namespace ravelo
