#pragma once

#include <span>
#include <string>

namespace ravelo {

// sheet OUT.png CACHE PICTURES FILE...
// Shows pictures on the evening ground of the game: as large as the game draws them, twice as large, and in
// grey, where those that players must tell apart still have to differ.
void makeSheet(std::span<const std::string> arguments);

}  // namespace ravelo
