#include "match3/turn/ShuffleController.h"

namespace ravelo {

void ShuffleController::run() {}

}  // namespace ravelo
