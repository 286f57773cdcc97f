#pragma once

#include <string>

#include "platform/geometry/Align.h"
#include "platform/geometry/Color.h"

namespace ravelo {

// How a text looks. Lengths are layout units.
struct TextFormat {
  std::string font = "Proba Pro";
  double size = 20;
  Color color = WHITE;
  bool bold = false;
  HorizontalAlign align = HorizontalAlign::CENTER;
  VerticalAlign verticalAlign = VerticalAlign::CENTER;
  double lineHeight = 1;  // 1 is the distance that the typeface asks for

  // A rim round every letter; titles and numbers wear a dark one. 0: none.
  double outline = 0;
  Color outlineColor = 0x1A1550;

  // A copy of the text beneath it, moved by x and y and softened by blur. Alpha 0: none.
  struct Shadow {
    double x = 0, y = 2, blur = 0;
    Color color = 0x120B30;
    double alpha = 0;
    bool operator==(const Shadow&) const = default;
  } shadow;

  bool operator==(const TextFormat&) const = default;
};

}  // namespace ravelo
