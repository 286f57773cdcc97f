#pragma once

#include <span>
#include <string_view>

namespace ravelo {

// How the content of a dialog looks while it comes or goes: moved away from its place, scaled round its
// middle.
struct DialogLook {
  double y = 0;
  double scaleX = 1, scaleY = 1;
  double alpha = 1;
};

// A way in which dialogs come or go. Each is a row of FwEffects.cpp, and documents name it:
//
//   "dialog": {"layer": "POPUPS", ..., "show": "FADE_IN_WITH_ZOOM", "hide": "SIMPLE_FADE_OUT"}
//
// While it plays, nothing in the dialog can be pressed. Modal dialogs that name none leap in and fade out,
// and can be pressed at once.
struct FwEffect {
  // A number of the look on its way.
  struct Track {
    double DialogLook::*number;
    double from, to;
    double begin, end;  // seconds
    double (*curve)(double);
  };
  // Starts from whatever the dialog looks like: it may still be coming in.
  static constexpr double AS_IT_IS = 1e9;
  static constexpr double BELOW_THE_SCENE = 2e9;

  std::string_view name;
  bool isOpening;
  std::span<const Track> tracks;

  double seconds() const;
  // `start` is how it looked when the effect began, `below` how far it is to the lower margin of the scene.
  DialogLook at(double time, const DialogLook& start, double below) const;

  // None for a name that no row has.
  static const FwEffect* find(std::string_view name);
  static const FwEffect LEAP_IN, LEAP_OUT;
};

}  // namespace ravelo
