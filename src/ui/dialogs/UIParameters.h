#pragma once

#include <string_view>

#include "platform/geometry/Align.h"
#include "ui/scene/SceneLayer.h"

namespace ravelo {

// Where a dialog stands.
struct UIParameters {
  std::string_view dialog;  // the name of its class

  SceneLayer scene = SceneLayer::PRIMARY;
  int index = 0;  // in its layer; larger is nearer to the player

  // The size it was designed for, by which it is aligned. 0: as large as it is.
  double width = 0, height = 0;
  HorizontalAlign horizontalAlign = HorizontalAlign::LEFT;
  VerticalAlign verticalAlign = VerticalAlign::TOP;

  // Its content is built once and kept. Else it is built whenever the dialog opens.
  bool persistent = false;

  static constexpr double FULL_HEIGHT = 0;  // as high as the scene
  double scale = 1;
  double offsetX = 0, offsetY = 0;  // from where it is aligned
};

}  // namespace ravelo
