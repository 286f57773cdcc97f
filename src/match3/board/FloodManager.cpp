#include "match3/board/FloodManager.h"

namespace ravelo {

void FloodManager::floodRow(ActionStep&) {}

}  // namespace ravelo
