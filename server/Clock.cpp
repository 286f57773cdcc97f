#include "server/Clock.h"

#include <algorithm>

#include "server/Database.h"

namespace ravelo {
namespace {

constexpr std::int64_t WRITTEN_EVERY = 60;  // seconds; each time costs a wait for the disk

}  // namespace

std::int64_t Clock::now(Database& database, std::int64_t machineTime) {
  auto row = database.select("SELECT now, machine, latest_machine FROM clock");
  row.next();
  std::int64_t now = row.integer(0);
  const std::int64_t before = row.integer(1), latest = row.integer(2);
  const std::int64_t passed = machineTime - before;

  const bool wasTurnedForthAgain = before < latest && machineTime >= latest;
  if (wasTurnedForthAgain)
    now = std::max(now, machineTime);
  else if (passed > 0)
    now += passed;
  if (passed < 0 || passed >= WRITTEN_EVERY)
    database.change("UPDATE clock SET now = ?, machine = ?, latest_machine = ?", now, machineTime,
                    std::max(latest, machineTime));
  return now;
}

}  // namespace ravelo
