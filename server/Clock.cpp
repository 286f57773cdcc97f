#include "server/Clock.h"

#include <algorithm>
#include <chrono>
#include <ctime>

#include "server/Database.h"

namespace ravelo {
namespace {

constexpr std::int64_t WRITTEN_EVERY = 60;  // seconds; each time costs a wait for the disk

}  // namespace

std::int64_t Clock::now(Database& database, std::int64_t machineTime, std::int64_t uptime) {
  auto row = database.select("SELECT now, machine, latest_machine, uptime FROM clock");
  row.next();
  std::int64_t now = row.integer(0);
  const std::int64_t before = row.integer(1), latest = row.integer(2), awake = uptime - row.integer(3);
  const std::int64_t passed = machineTime - before;

  // What the clock has said before may come again because it was turned. Unless the machine was off
  // meanwhile, it knows how long that took.
  const bool wasTurnedForthAgain = before < latest && machineTime >= latest;
  if (wasTurnedForthAgain)
    now = std::max(now, machineTime);
  else if (passed > 0)
    now += before < latest && awake >= 0 ? std::min(passed, awake) : passed;
  if (passed < 0 || passed >= WRITTEN_EVERY)
    database.change("UPDATE clock SET now = ?, machine = ?, latest_machine = ?, uptime = ?", now, machineTime,
                    std::max(latest, machineTime), uptime);
  return now;
}

std::int64_t Clock::uptime() {
#ifdef CLOCK_BOOTTIME  // the one that goes on while the machine sleeps
  timespec time{};
  if (clock_gettime(CLOCK_BOOTTIME, &time) == 0) return time.tv_sec;
#endif
  const auto sinceStart = std::chrono::steady_clock::now().time_since_epoch();
  return std::chrono::duration_cast<std::chrono::seconds>(sinceStart).count();
}

}  // namespace ravelo
