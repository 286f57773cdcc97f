#pragma once

#include <cstdint>

namespace ravelo {

// How a movement spreads over its time.
enum class Ease : std::uint8_t {
  LINEAR,
  IN,
  OUT,
  IN_OUT,
  OUT_IN,
  IN_BACK,
  OUT_BACK,
  OUT_ELASTIC,
  IN_BOUNCE,
  OUT_BOUNCE,
};

// The part of the way that is done at a part of the time, both from 0 to 1. Exact at both ends.
double ease(Ease curve, double time);

// One coordinate of the point at `time` on a cubic Bézier curve: from `start` to `end`, pulled towards two
// control points.
double bezier(double start, double control1, double control2, double end, double time);

}  // namespace ravelo
