#pragma once

#include <memory>

namespace ravelo {

class Container;

// The fair behind the board lives, and disturbs nobody: its wheel turns, flags wave, a light runs along the
// bulbs, and now and then a star falls. All of it ends with the part of the screen that it is given.
void playEveningFair(const std::shared_ptr<Container>& fair);

}  // namespace ravelo
