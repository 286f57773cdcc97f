#include "match3/turn/EndGameCascade.h"

namespace ravelo {

void EndGameCascade::start(std::function<void()> onComplete) {
  onComplete();
}

}  // namespace ravelo
