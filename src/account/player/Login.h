#pragma once

#include "base/Value.h"

namespace ravelo {

// Who plays: the last login that a server has confirmed. The name on the player's record, the key of every
// request and the network whose friends he sees (Settings::NETWORK) follow from it, and from nothing else. A
// configuration that comes later has no say. The device remembers it for games without a server.
class Login {
 public:
  // As servers name a player: {idExternal: "7|fb", authKey, network, connected}. Without a name it is the
  // device's own guest.
  static void confirm(const Value& player);
};

}  // namespace ravelo
