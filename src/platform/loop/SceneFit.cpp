/*
 * Sizes the scene in layout units after the window's shape, then centres the largest viewport of
 * that shape.
 */
#include "platform/loop/SceneFit.h"

#include <algorithm>

namespace ravelo {

SceneFit SceneFit::of(double windowWidth, double windowHeight, const SceneLimits& limits) {
  SceneFit fit{limits.width, limits.height, {}};
  if (windowWidth <= 0 || windowHeight <= 0) return fit;

  // With the default limits, a 1000 x 1000 window is clamped to 1.33: the height becomes about 962
  // and bars remain above and below.
  const double ratio = std::clamp(windowWidth / windowHeight, limits.minAspectRatio, limits.maxAspectRatio);
  if (ratio >= limits.targetAspectRatio)
    fit.width = limits.height * ratio;
  else
    fit.height = limits.width / ratio;

  const double scale = std::min(windowWidth / fit.width, windowHeight / fit.height);
  const double width = fit.width * scale, height = fit.height * scale;
  fit.viewport = {(windowWidth - width) / 2, (windowHeight - height) / 2, width, height};
  return fit;
}

}  // namespace ravelo
