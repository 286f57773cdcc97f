#pragma once

namespace ravelo {

enum class HorizontalAlign { LEFT, CENTER, RIGHT };
enum class VerticalAlign { TOP, CENTER, BOTTOM };

}  // namespace ravelo
