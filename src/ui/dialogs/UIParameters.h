#pragma once

#include <string>

#include "base/Value.h"
#include "platform/geometry/Align.h"
#include "ui/scene/SceneLayer.h"

namespace ravelo {

// Where a dialog stands. Its layout document says so:
//
//   "dialog": {"layer": "POPUPS", "index": 100, "size": [720, 720], "align": "center"}
struct UIParameters {
  SceneLayer scene = SceneLayer::PRIMARY;
  int index = 0;  // in its layer; larger is nearer to the player

  // The size it was designed for, by which it is aligned. 0: as large as it is.
  double width = 0, height = 0;
  HorizontalAlign horizontalAlign = HorizontalAlign::LEFT;
  VerticalAlign verticalAlign = VerticalAlign::TOP;

  static constexpr double FULL_HEIGHT = 0;  // as high as the scene; "height" in a document
  double scale = 1;
  double offsetX = 0, offsetY = 0;  // from where it is aligned

  // How it comes and goes: names of FwEffects.h, "show" and "hide" in a document. "": in its own way.
  std::string showEffect = {}, hideEffect = {};

  static UIParameters read(const Value& source);
};

}  // namespace ravelo
