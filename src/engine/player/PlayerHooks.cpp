/*
 * Gives every caller the run's one set of hooks, so a hook filled in at start-up is seen
 * everywhere.
 */
#include "engine/player/PlayerHooks.h"

#include "engine/core/Run.h"

namespace ravelo {

PlayerHooks& PlayerHooks::get() {
  return Run::get<PlayerHooks>();
}

}  // namespace ravelo
