#include "board/view/FieldBubbleOut.h"

#include "board/effects/Pictures.h"
#include "board/view/BoardSpace.h"
#include "match3/level/Portal.h"

namespace ravelo {

FieldBubbleOut::FieldBubbleOut(std::span<const BubbleSystem> systems) {
  for (const BubbleSystem& system : systems)
    for (const FieldCoord& line : system.saveLineSegment) {
      if (!line.normalX && !line.normalY) continue;
      Pictures::put(*this, line.normalX ? "save_line_v" : "save_line_h",
                    edgeOf(line, line.normalX, line.normalY));
    }
}

}  // namespace ravelo
