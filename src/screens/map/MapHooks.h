#pragma once

#include <functional>

namespace ravelo {

// What the map leaves to the screens around it. The hub fills it in; until then nothing happens.
struct MapHooks {
  static MapHooks& get();

  using WhenDone = std::function<void()>;

  std::function<void(int level)> openLevel = [](int) {};  // offers it, with its goal and boosters
  std::function<void(int level)> openLives = [](int) {};  // sells them; 0: for no level in particular
  std::function<void()> openEndOfRoad = [] {};            // further levels are still to come
  std::function<void()> openCoinShop = [] {};
  std::function<void()> openWheel = [] {};  // of fortune
  std::function<void()> closeSettings = [] {};

  // What may open by itself when the player looks at the map: the wheel of fortune (false: not now), or else
  // a promotion.
  std::function<bool()> tryShowWheel = [] { return false; };
  std::function<void()> showPromo = [] {};
  // Explains the point of a level that was just reached, if need be, and calls.
  std::function<void(int level, WhenDone whenDone)> explainLevel = [](int, const WhenDone& whenDone) {
    whenDone();
  };
};

}  // namespace ravelo
