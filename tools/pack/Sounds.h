#pragma once

#include <span>
#include <string>

namespace ravelo {

// sounds OUT CACHE FOLDER
// Makes FOLDER/<collection>/<name>.sound into OUT/<collection>/<name>.mp3, or into several with numbers.
// OUT.list names them all, a line each: the game knows its sounds by it.
// FOLDER/_instruments.sound holds what all of them play on. content/sounds/README.md describes the recipes.
void makeSounds(std::span<const std::string> arguments);

}  // namespace ravelo
