#include "engine/storage/CacheColtroller.h"

#include <algorithm>
#include <string>

#include "engine/core/Run.h"
#include "engine/events/NextFrameEvent.h"
#include "engine/log/Debug.h"
#include "engine/transport/Http.h"
#include "platform/loop/Device.h"
#include "platform/native/Memory.h"

namespace ravelo {

namespace {

constexpr int REQUEST_KEPT = 30'000;  // milliseconds

}  // namespace

CacheColtroller& CacheColtroller::getInstance() {
  return Run::get<CacheColtroller>();
}

void CacheColtroller::start(const Limits& limits) {
  silence();
  _limits = limits;
  _isAbleToForce = true;
  Run::device().timers().callEvery(limits.refreshInterval, alive([this] { checkMemoryUsage(); }));
}

void CacheColtroller::checkMemoryUsage() {
  if (Memory::inUse() > _limits.warningMemory) doForcedClean();
}

void CacheColtroller::doForcedClean(bool force) {
  cleareHttpLogs();
  if (!force) {
    if (!_isAbleToForce) return;
    _isAbleToForce = false;
    Run::device().timers().callAfter(_limits.forcedCleanInterval, alive([this] { _isAbleToForce = true; }));
  }
  const auto start = Run::device().clock().milliseconds();
  const auto before = Memory::inUse();
  Memory::trim();
  const auto took = Run::device().clock().milliseconds() - start;
  NextFrameEvent([took, before] {
    const auto now = std::min(Memory::inUse(), before);
    Debug::log("ForcedClean done. " + std::to_string(took) + "ms. " + std::to_string((before - now) / 1024) +
               "kb.");
  });
}

void CacheColtroller::cleareHttpLogs() {
  const auto now = Run::device().clock().unixMilliseconds();
  std::erase_if(Http::notCompleatedRequestsLog(),
                [&](const auto& entry) { return now - entry.second.startTime > REQUEST_KEPT; });
}

}  // namespace ravelo
