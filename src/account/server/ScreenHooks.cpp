#include "account/server/ScreenHooks.h"

#include "engine/core/Run.h"

namespace ravelo {

ScreenHooks& ScreenHooks::get() {
  return Run::get<ScreenHooks>();
}

}  // namespace ravelo
