#pragma once

#include <cstdint>

namespace ravelo {

class Database;

// The time by which lives, free turns, passes and offers count. It goes with the clock of this machine, which
// the player can turn, but never back: turning it back and forth again gives him nothing, and when a clock
// that was ahead is put right, whatever he waits for goes on from where it was.
namespace Clock {

// Unix seconds. `machineTime` is what the machine's clock says, `uptime` for how long the machine has been
// on.
std::int64_t now(Database& database, std::int64_t machineTime, std::int64_t uptime);
std::int64_t uptime();

}  // namespace Clock
}  // namespace ravelo
