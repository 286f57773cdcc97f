/*
 * Works out how a dialog looks at a given moment of its coming or going. An effect is a set of
 * tracks, and a track drives one number of DialogLook from one value to another between two points
 * in time, along a curve. find() picks an effect by name, seconds() tells how long it lasts, and
 * at() computes the look afresh from the time and the look at the start, keeping nothing between
 * calls.
 */
#include "ui/dialogs/FwEffects.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/time/Ease.h"

namespace ravelo {

namespace {

using Track = FwEffect::Track;

double linear(double t) {
  return t;
}
double outBack(double t) {
  return ease(Ease::OUT_BACK, t);
}
double quadraticOut(double t) {
  return t * (2 - t);
}
// Starts and ends slowly, by a curve that is only given for its first half.
template <class Half>
double inOut(double t, Half half) {
  // The second half is the first one turned round: with the fifth power, 0.25 gives 0.015625 and
  // 0.75 gives 0.984375. The half must yield 1 for 1, so that both meet at 0.5.
  return t < 0.5 ? half(2 * t) / 2 : 1 - half(2 - 2 * t) / 2;
}
double strong(double t) {
  return inOut(t, [](double half) { return std::pow(half, 5); });
}
double circular(double t) {
  return inOut(t, [](double half) { return 1 - std::sqrt(1 - half * half); });
}
double elastic(double t) {
  constexpr double PERIOD = 0.45;
  return inOut(t, [](double half) {
    const double swing = std::sin((half - 1 - PERIOD / 4) * 2 * std::numbers::pi / PERIOD);
    // At 0 the power of two is still 1/1024, so 0 is returned outright. At 1 the sine is -1, which
    // makes the result 1.
    return half <= 0 ? 0 : -std::exp2(10 * (half - 1)) * swing;
  });
}

// Up, a little too far, and back: three parts, each pulled towards a point of its own.
double message(double t) {
  constexpr double PARTS[][3] = {{0, 0.645, 0.892}, {0.892, 1.139, 0.988}, {0.988, 0.837, 1}};
  // The clamp keeps t = 1 in the last part, where time is then 1 and the result is its end.
  const int part = std::clamp(static_cast<int>(t * 3), 0, 2);
  const auto& [start, control, end] = PARTS[part];
  const double time = t * 3 - part, left = 1 - time;
  return left * left * start + 2 * time * left * control + time * time * end;
}

constexpr auto Y = &DialogLook::y, SCALE_X = &DialogLook::scaleX, SCALE_Y = &DialogLook::scaleY,
               ALPHA = &DialogLook::alpha;
constexpr double NOW = FwEffect::AS_IT_IS, BELOW = FwEffect::BELOW_THE_SCENE;
constexpr double ABOVE = -20, SMALL = 0.01, LARGE = 1.1;

constexpr Track FADE_IN[] = {{ALPHA, 0, 1, 0, 0.3, quadraticOut}};
constexpr Track FADE_OUT[] = {{ALPHA, NOW, 0, 0, 0.05, quadraticOut}};
constexpr Track MOVE_IN[] = {{Y, ABOVE, 0, 0, 0.3, strong}};
constexpr Track MOVE_OUT[] = {{Y, NOW, ABOVE, 0, 0.3, strong}};
// Two stages drive the same number, and at() lets the later track overwrite the earlier, so their
// order matters. At 0.25 seconds the first gives 1.1, then the second, half done, sets 1.05.
constexpr Track ZOOM_IN[] = {{SCALE_X, SMALL, LARGE, 0, 0.2, circular},
                             {SCALE_Y, SMALL, LARGE, 0, 0.2, circular},
                             {SCALE_X, LARGE, 1, 0.2, 0.3, circular},
                             {SCALE_Y, LARGE, 1, 0.2, 0.3, circular}};
constexpr Track ZOOM_OUT[] = {{SCALE_X, NOW, LARGE, 0, 0.1, circular},
                              {SCALE_Y, NOW, LARGE, 0, 0.1, circular},
                              {SCALE_X, LARGE, 0, 0.1, 0.3, circular},
                              {SCALE_Y, LARGE, 0, 0.1, 0.3, circular}};
constexpr Track RISE_QUICKLY[] = {{Y, BELOW, 0, 0, 0.4, strong}};
constexpr Track SINK_QUICKLY[] = {{Y, NOW, BELOW, 0, 0.4, strong}};
constexpr Track RISE[] = {{Y, BELOW, 0, 0, 0.5, strong}};
constexpr Track SINK[] = {{Y, NOW, BELOW, 0, 0.5, strong}};
constexpr Track ELASTIC_IN[] = {{SCALE_Y, 0.6, 1, 0, 0.4, message}};
constexpr Track ELASTIC_OUT[] = {{ALPHA, NOW, 0, 0, 0.4, elastic}};

// From a little smaller to its size; opaque at once.
constexpr Track LEAP_UP[] = {{SCALE_X, 0.85, 1, 0, 0.32, outBack},
                             {SCALE_Y, 0.85, 1, 0, 0.32, outBack},
                             {ALPHA, 0, 1, 0, 0.05, quadraticOut}};
constexpr Track FALL_BACK[] = {{SCALE_X, NOW, 0.94, 0, 0.14, linear},
                               {SCALE_Y, NOW, 0.94, 0, 0.14, linear},
                               {ALPHA, NOW, 0, 0, 0.14, linear}};

constexpr FwEffect EFFECTS[] = {
    {"SIMPLE_FADE_IN", true, FADE_IN},
    {"SIMPLE_FADE_OUT", false, FADE_OUT},
    {"FADE_IN_WITH_MOVE", true, MOVE_IN},
    {"FADE_OUT_WITH_MOVE", false, MOVE_OUT},
    {"FADE_IN_WITH_ZOOM", true, ZOOM_IN},
    {"FADE_OUT_WITH_ZOOM", false, ZOOM_OUT},
    {"FADE_IN_WITH_MOVE_FROM_DOWN_TO_UP", true, RISE_QUICKLY},
    {"FADE_OUT_WITH_MOVE_FROM_UP_TO_DOWN", false, SINK_QUICKLY},
    {"MOVE_FROM_DOWN_TO_UP", true, RISE},
    {"MOVE_FROM_UP_TO_DOWN", false, SINK},
    {"FADE_IN_ELASTIC", true, ELASTIC_IN},
    {"FADE_OUT_ELASTIC", false, ELASTIC_OUT},
};

}  // namespace

// These two stand outside EFFECTS, so find() gives neither of them.
const FwEffect FwEffect::LEAP_IN{"LEAP_IN", true, LEAP_UP};
const FwEffect FwEffect::LEAP_OUT{"LEAP_OUT", false, FALL_BACK};

// Tracks overlap in time, so the latest end counts, not the sum: 0.3 for the zooms. An effect
// needs at least one track, since an empty range has no maximum.
double FwEffect::seconds() const {
  return std::ranges::max(tracks, {}, &Track::end).end;
}

DialogLook FwEffect::at(double time, const DialogLook& start, double below) const {
  DialogLook look = start;
  for (const Track& track : tracks) {
    // Until a track begins, its number stays as the start or a track above has left it.
    if (time < track.begin) continue;
    const auto valueOf = [&](double value) {
      // The two marks are swapped for real values only here, because both are known only while the
      // effect plays. They are compared exactly, so a track must use the constants themselves.
      return value == AS_IT_IS ? start.*track.number : value == BELOW_THE_SCENE ? below : value;
    };
    const double from = valueOf(track.from), to = valueOf(track.to);
    const double passed = std::min((time - track.begin) / (track.end - track.begin), 1.0);
    // Once the time is up the goal itself is set, so no rounding in the curve remains.
    look.*track.number = passed < 1 ? from + (to - from) * track.curve(passed) : to;
  }
  return look;
}

const FwEffect* FwEffect::find(std::string_view name) {
  const auto* found = std::ranges::find(EFFECTS, name, &FwEffect::name);
  return found == std::end(EFFECTS) ? nullptr : found;
}

}  // namespace ravelo
