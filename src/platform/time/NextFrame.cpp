#include "platform/time/NextFrame.h"

#include <algorithm>

namespace ravelo {

void NextFrame::call(Callback callback) {
  _entries.push_back({++_lastId, true, std::make_shared<Callback>(std::move(callback))});
}

NextFrame::Id NextFrame::listen(Callback callback) {
  _entries.push_back({++_lastId, false, std::make_shared<Callback>(std::move(callback))});
  return _lastId;
}

void NextFrame::stop(Id id) {
  const auto found =
      std::find_if(_entries.begin(), _entries.end(), [id](const Entry& entry) { return entry.id == id; });
  if (found == _entries.end()) return;
  const Entry removed = std::move(*found);  // its callback may own whatever asks for this
  _entries.erase(found);
}

void NextFrame::run() {
  const Id newest = _lastId;
  for (Id last = 0;;) {
    const auto next = std::find_if(_entries.begin(), _entries.end(),
                                   [last](const Entry& entry) { return entry.id > last; });
    if (next == _entries.end() || next->id > newest) return;
    last = next->id;
    const auto callback = next->callback;
    if (next->once) _entries.erase(next);
    _guard.run(*callback);
  }
}

}  // namespace ravelo
