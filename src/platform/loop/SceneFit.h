#pragma once

#include "platform/geometry/Rectangle.h"

namespace ravelo {

// The scene that screens are laid out in, and how far it may stretch to fill a device.
struct SceneLimits {
  double width = 1280, height = 720;
  double minAspectRatio = 1.33, maxAspectRatio = 2.17;
  double targetAspectRatio = 16.0 / 9;

  bool operator==(const SceneLimits&) const = default;
};

// How the scene lies on the window: its size in layout units and the pixels that show it. Surroundings fills
// what is left over.
struct SceneFit {
  double width = 0, height = 0;
  Rectangle viewport;

  static SceneFit of(double windowWidth, double windowHeight, const SceneLimits& limits = {});
};

}  // namespace ravelo
