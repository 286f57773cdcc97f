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
// A guest who logs in for the first time takes his game along. If the network has another one of his, he is
// asked which of the two he keeps. Devices are shared, so each has a guest of its own at all times: where a
// game went along, he goes on with its levels.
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
