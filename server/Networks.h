#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/Value.h"

namespace ravelo {

struct Call;

// Players who log in through a social network, where they are known as "7|fb".
//
// That name is no secret. Only the network can prove a login: it signs the name and a time with a key that it
// shares with this server ("7|fb.1798070400.<HMAC-SHA256 in hexadecimal>"). The device that has shown such a
// proof stays logged in until the player leaves. Without a key all are guests.
//
// Each device has a guest, who may be the player of an account or somebody else. Nobody but he can tell: when
// he logs in where the guest has a game of some worth, he is asked which of the two is his. If it is the
// guest's, both open that one from now on, and else each keeps his own. What was won, given or paid in a game
// stays there.
namespace Networks {

Value change(Call& call);         // changeNetwork: logs in
Value chooseBalance(Call& call);  // setActiveBalance: the answer, "social" or "guest"
Value leave(Call& call);          // disconnect: plays on as the device's guest

// The player of that name, if the calling device is logged in as him. Else 0.
std::int64_t loggedIn(const Call& call, std::string_view name);

// By what name he plays now who has done or paid for something under this one: a guest who has logged in
// since is his account, until he logs out.
std::string nowKnownAs(const Call& call, std::string_view identity);

std::int64_t find(const Call& call, std::string_view name);  // 0 if there is none
std::string nameOf(const Call& call, std::int64_t player);   // empty for a guest

}  // namespace Networks
}  // namespace ravelo
