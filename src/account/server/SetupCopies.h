#pragma once

#include "base/Value.h"

namespace ravelo {

// What the setup server has told, as the device keeps it: a game that goes on without a connection
// (Settings::OFFLINE_BEHAVIOUR) starts with it.
namespace SetupCopies {

void keep(const Value& answer);

// The answer that the server would give. It knows of the player what was last heard, or the marker of one
// whom no server has named yet.
Value answer(bool withUserAuthData);

}  // namespace SetupCopies

}  // namespace ravelo
