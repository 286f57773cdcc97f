#pragma once

#include <cstddef>

namespace ravelo::Memory {

// Bytes that the program has allocated; 0 where the system does not tell. Renderer counts the textures.
std::size_t inUse();
// Gives back to the system what the program no longer needs.
void trim();

}  // namespace ravelo::Memory
