#include "platform/time/Ease.h"

#include <cmath>
#include <numbers>

namespace ravelo {

namespace {

double in(double t) {
  return t * t * t;
}
double out(double t) {
  return 1 - in(1 - t);
}

// Draws back a little before it sets out.
double inBack(double t) {
  constexpr double SWING = 1.70158;
  return t * t * ((SWING + 1) * t - SWING);
}

// Shoots past its goal and swings in.
double outElastic(double t) {
  constexpr double PERIOD = 0.3;
  return std::exp2(-10 * t) * std::sin((t - PERIOD / 4) * 2 * std::numbers::pi / PERIOD) + 1;
}

// Falls onto its goal and hops three times, each time lower.
double outBounce(double t) {
  constexpr double GRAVITY = 7.5625;
  struct Hop {
    double end, middle, lowest;
  };
  constexpr Hop HOPS[] = {{1 / 2.75, 0, 0},
                          {2 / 2.75, 1.5 / 2.75, 0.75},
                          {2.5 / 2.75, 2.25 / 2.75, 0.9375},
                          {1, 2.625 / 2.75, 0.984375}};
  for (const Hop& hop : HOPS)
    if (t < hop.end) return GRAVITY * (t - hop.middle) * (t - hop.middle) + hop.lowest;
  return 1;
}

}  // namespace

double ease(Ease curve, double time) {
  if (time <= 0) return 0;
  if (time >= 1) return 1;
  switch (curve) {
    case Ease::LINEAR:
      return time;
    case Ease::IN:
      return in(time);
    case Ease::OUT:
      return out(time);
    case Ease::IN_OUT:
      return time < 0.5 ? in(time * 2) / 2 : 0.5 + out(time * 2 - 1) / 2;
    case Ease::OUT_IN:
      return time < 0.5 ? out(time * 2) / 2 : 0.5 + in(time * 2 - 1) / 2;
    case Ease::IN_BACK:
      return inBack(time);
    case Ease::OUT_BACK:
      return 1 - inBack(1 - time);
    case Ease::OUT_ELASTIC:
      return outElastic(time);
    case Ease::IN_BOUNCE:
      return 1 - outBounce(1 - time);
    case Ease::OUT_BOUNCE:
      return outBounce(time);
  }
  return time;
}

double bezier(double start, double control1, double control2, double end, double time) {
  const double left = 1 - time;
  return left * left * left * start + 3 * left * left * time * control1 + 3 * left * time * time * control2 +
         time * time * time * end;
}

}  // namespace ravelo
