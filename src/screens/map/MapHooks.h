#pragma once

#include <functional>
#include <memory>

#include "engine/core/Run.h"

namespace ravelo {

class Node;

// What the map leaves to the screens around it. The hub fills it in; until then nothing happens.
struct MapHooks {
  static MapHooks& get() { return Run::get<MapHooks>(); }

  std::function<void(int level)> openLevel = [](int) {};  // offers it, with its goal and boosters
  std::function<void()> openLives = [] {};                // sells them
  std::function<void()> openEndOfRoad = [] {};            // further levels are still to come
  std::function<void()> openWheel = [] {};                // of fortune

  // What may open by itself when the player looks at the map: the wheel of fortune (false: not now), or else
  // a promotion.
  std::function<bool()> tryShowWheel = [] { return false; };
  std::function<void()> showPromo = [] {};
  // Explains the point of a level that was just reached, if need be, and calls. The player may want to play
  // it now.
  using WhenExplained = std::function<void(bool wantsToPlay)>;
  std::function<void(int level, const std::shared_ptr<Node>& point, const WhenExplained& whenDone)>
      explainLevel = [](int, const auto&, const auto& whenDone) { whenDone(false); };
};

}  // namespace ravelo
