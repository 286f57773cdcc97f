#pragma once

#include "base/Value.h"

namespace ravelo {

// What the server has to tell the player: gifts that a link has brought, friends who followed an invitation.
namespace ServerNews {

// Makes messages in the player's language, {code, ids, message}, of an account's notifications.
Value read(const Value& notifications);

}  // namespace ServerNews

}  // namespace ravelo
