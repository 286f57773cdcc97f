#pragma once

#include <functional>

#include "engine/core/Run.h"

namespace ravelo {

// What the player's account and the game server's answers ask of dialogs, which stand above. Whoever builds
// them fills the hooks in at start-up; until then nothing happens.
struct ScreenHooks {
  static ScreenHooks& get() { return Run::get<ScreenHooks>(); }

  std::function<void()> startPopups = [] {};  // goes on with popups that were held back
  std::function<void()> stopPopups = [] {};   // closes them all, and holds back what comes
};

}  // namespace ravelo
