#include "board/view/FieldBubbleOut.h"

#include "board/effects/Pictures.h"
#include "board/view/BoardSpace.h"
#include "match3/level/Portal.h"

namespace ravelo {

FieldBubbleOut::FieldBubbleOut(std::span<const BubbleSystem> systems) {
  for (const BubbleSystem& system : systems)
    for (const FieldCoord& line : system.saveLineSegment) {
      if (!line.normalX && !line.normalY) continue;
      const Point edge{line.normalX * HALF_CELL_SIZE, line.normalY * HALF_CELL_SIZE};
      Pictures::put(*this, line.normalX ? "save_line_v" : "save_line_h", centerOf(line) + edge);
    }
}

}  // namespace ravelo
