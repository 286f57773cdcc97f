/*
 * Queues callbacks from other threads under one mutex and runs them on the thread that calls
 * deliver. Unfinished errands stay in a map under rising numbers, so waitForErrands can wait for
 * each and then sort the queue by those numbers.
 */
#include "platform/loop/Notices.h"

#include <algorithm>
#include <utility>

namespace ravelo {

void Notices::post(Callback notice) {
  const std::lock_guard lock(_mutex);
  _waiting.push_back({0, std::move(notice)});
}

void Notices::deliver() {
  std::vector<Notice> arrived;
  {
    // Only the swap needs the lock; a callback that posts again would otherwise deadlock.
    const std::lock_guard lock(_mutex);
    arrived.swap(_waiting);
  }
  for (Notice& notice : arrived)
    _guard.run(std::exchange(notice.callback, {}));
}

Notices::Errand Notices::begin(std::weak_ptr<const void> life, std::chrono::milliseconds patience) {
  const std::lock_guard lock(_mutex);
  _errands[++_lastErrand] = {std::move(life), std::chrono::steady_clock::now() + patience};
  return {*this, _lastErrand};
}

void Notices::end(std::uint64_t errand, Callback lastNotice) {
  const std::lock_guard lock(_mutex);
  if (lastNotice) _waiting.push_back({errand, std::move(lastNotice)});
  _errands.erase(errand);
  _ended.notify_all();
}

void Notices::waitForErrands() {
  std::unique_lock lock(_mutex);
  std::uint64_t number = 0;
  // Waiting releases the lock and the map may change, so the next errand is looked up by number,
  // not by iterator.
  for (auto errand = _errands.begin(); errand != _errands.end(); errand = _errands.upper_bound(number)) {
    number = errand->first;
    if (errand->second.life.expired()) continue;
    const auto until = errand->second.waitUntil;
    _ended.wait_until(lock, until, [&] { return !_errands.contains(number); });
  }
  std::stable_sort(_waiting.begin(), _waiting.end(),
                   [](const Notice& one, const Notice& other) { return one.errand < other.errand; });
}

}  // namespace ravelo
