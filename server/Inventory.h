#pragma once

#include <string_view>

#include "base/Value.h"

namespace ravelo {

struct Call;

// What a player owns besides coins and lives: boosters, and hours of unlimited lives.
namespace Inventory {

inline constexpr std::string_view UNLIMITED_LIVES = "unlimited_lives";

Value describe(const Call& call);
bool hasUnlimitedLives(const Call& call);

// Boosters by number, unlimited lives by hours. Anything else is used up in the level that bought it.
void give(const Call& call, std::string_view code, int amount);
// The boosters that greet a player on the level at which they appear.
void unlock(const Call& call, int level);

// decrease_booster: one booster was used.
Value useBooster(Call& call);

}  // namespace Inventory
}  // namespace ravelo
