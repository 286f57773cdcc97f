#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "base/Value.h"
#include "platform/controls/LayoutGroup.h"
#include "platform/geometry/Color.h"
#include "platform/geometry/Point.h"
#include "platform/geometry/Rectangle.h"
#include "platform/text/TextField.h"

namespace ravelo {

// One node of a layout document, read and checked, with the styles it names already filled in.
// docs/layouts.md tells what the fields mean.
struct LayoutNode {
  using Sides = std::array<double, 4>;  // left, top, right, bottom

  std::string type = "container";
  std::string name;
  std::string path;  // for messages: the names from the root, joined by "|"
  Value properties;  // as written, for factories of other rooms

  double x = 0, y = 0;
  std::optional<Point> size, scale, pivot;
  double rotation = 0;  // degrees
  double alpha = 1, saturation = 0, brightness = 0;
  bool visible = true, touchable = true, oneTarget = false;
  std::optional<Rectangle> clip;
  std::optional<Sides> shadow;  // x, y, blur, opacity
  Color shadowColor = 0x120B30;
  LayoutGroup::Anchor anchor;

  std::string picture;
  std::optional<Sides> border;
  std::optional<Color> color, bottomColor;

  std::string text, token;
  TextFormat format;
  TextField::AutoSize autoSize = TextField::AutoSize::NONE;
  bool shrink = true, wrap = true;
  std::optional<Sides> padding;
  bool enabled = true;
  bool checked = false;
  double limit = 0;

  double gap = 0, wheelStep = 30;
  bool skipInvisible = false;
  std::string fill = "fill";
  double value = 1;
  std::string frames;
  double framesPerSecond = 20;
  bool loop = true;

  std::vector<LayoutNode> children;
};

}  // namespace ravelo
