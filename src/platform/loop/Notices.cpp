#include "platform/loop/Notices.h"

#include <utility>

namespace ravelo {

void Notices::post(Callback notice) {
  const std::lock_guard lock(_mutex);
  _waiting.push_back(std::move(notice));
}

void Notices::deliver() {
  std::vector<Callback> arrived;
  {
    const std::lock_guard lock(_mutex);
    arrived.swap(_waiting);
  }
  for (Callback& notice : arrived)
    _guard.run(std::exchange(notice, {}));
}

}  // namespace ravelo
