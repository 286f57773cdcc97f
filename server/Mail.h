#pragma once

#include <cstdint>
#include <string_view>

#include "base/Value.h"

namespace ravelo {

struct Call;

// Gifts and requests for help between players (messageCenter.php).
//
// The server decides what a gift is worth, pays it out when it is opened, and takes one of a kind a day for
// each friend.
namespace Mail {

// What every player finds once, as soon as he has room for it: gifts can't be taken while no life is missing.
void welcome(const Call& call);
// Has the caller sent this player such a message within the last day?
bool wasSentToday(const Call& call, std::string_view type, std::int64_t receiver);

Value list(Call& call);        // get_messages: message id -> message
Value send(Call& call);        // send_message: receiver -> sent or not
Value open(Call& call);        // handle_message, handle_messages: message id -> done or not
Value drop(Call& call);        // ignore_message
Value markAsRead(Call& call);  // read_message

}  // namespace Mail
}  // namespace ravelo
