#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/Value.h"

namespace ravelo {

struct Call;

// Who plays, and what the game is told about it.
//
// A guest is known by the identity of the device, "<device id>|gst". Whoever names it gets a key, and every
// further request carries the key. So the identity is itself a secret: only its digest is stored, and other
// players see a public id that opens nothing.
namespace Accounts {

std::string guestOf(std::string_view device);  // the identity

// A new key for the player with this identity. A guest is made if nobody has it; of others, only the one who
// is logged in on the calling device gets a key. False for all who get none.
Value enter(Call& call, std::string_view identity);
// Whose game began under an identity, by its digest; 0 if nobody's.
std::int64_t findGuest(const Call& call, const std::string& digest);
std::int64_t findOrCreate(const Call& call, const std::string& digest);
// Fills call.player. False if the key is not one of the player's newest.
//
// What can wait may have been done earlier ("queued" at a "time"), and by another one than who plays now
// ("eid"): it counts for that time and that player.
bool login(Call& call, std::string_view key, bool canHaveWaited = false);

// The account as the game reads it: coins, lives, results, items, the wheel.
Value describe(const Call& call);
Value serverTimes(const Call& call, Value answer);

// The common answers of the game server: done, or not, and how the player stands now.
Value answer(const Call& call);
Value refuse(const Call& call, std::string_view reason);

// The player behind an external id, "<public id>|gst" or a social network's; 0 if there is none.
std::int64_t find(const Call& call, std::string_view externalId);
Value externalId(std::string_view publicId);

// auth: how do I stand?
Value refresh(Call& call);
// changeSoundLevel
Value storeSoundLevel(Call& call);
// get_share_bonus: one booster a day for telling others.
Value giveShareBonus(Call& call);
// Notices that change nothing here: updateUserDescription, qaLikeClicked, qaShareClicked.
Value acknowledge(Call& call);

}  // namespace Accounts
}  // namespace ravelo
