#pragma once

#include <memory>
#include <string_view>

#include "platform/geometry/Color.h"

namespace ravelo {

class TextField;

// Makes the texts that stand in no layout document.
namespace FontManager {

// Shrinks to fit its box. The typeface is the player's language's form of the one named.
std::shared_ptr<TextField> createLabel(double width, double height, std::string_view text, double size = 26,
                                       Color color = WHITE, std::string_view font = "Enter Sansman");

// For points that fly over the board: 150 × 80, placed by its middle. Its text may change in flight.
std::shared_ptr<TextField> createLabelForFlyText(std::string_view text, Color color);

}  // namespace FontManager

}  // namespace ravelo
