#include "screens/map/MapHooks.h"

#include "engine/core/Run.h"

namespace ravelo {

MapHooks& MapHooks::get() {
  return Run::get<MapHooks>();
}

}  // namespace ravelo
