#pragma once

#include <span>

#include "platform/display/Container.h"

namespace ravelo {

struct BubbleSystem;

// Where bubbles leave the board: marks on the edges of cells.
class FieldBubbleOut : public Container {
 public:
  explicit FieldBubbleOut(std::span<const BubbleSystem> systems);
};

}  // namespace ravelo
