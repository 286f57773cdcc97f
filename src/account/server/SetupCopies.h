#pragma once

#include "base/Value.h"

namespace ravelo {

// What the setup server has told, as the device keeps it. Every run writes it: whether the next one has a
// server, nobody knows. A game that goes on without a connection (Settings::OFFLINE_BEHAVIOUR) starts with
// it.
namespace SetupCopies {

void keep(const Value& answer);

// The answer that the server would give. It knows of the player what was last heard, or the marker of one
// whom no server has named yet; his account is the device's record. What an older version of the game was
// told is left out, since newer tables come with the game.
Value answer(bool withUserData, bool withUserAuthData);

}  // namespace SetupCopies

}  // namespace ravelo
