#pragma once

#include <memory>

#include "platform/geometry/Color.h"

namespace ravelo {

class Container;

// The fair behind the board lives, and disturbs nobody: its wheel turns, flags wave, a light runs along the
// bulbs, and now and then a star falls. The light of the evening lies on all but the bulbs. All of it ends
// with the part of the screen that it is given.
void playEveningFair(const std::shared_ptr<Container>& fair, Color light);

}  // namespace ravelo
