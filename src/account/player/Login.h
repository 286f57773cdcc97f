#pragma once

#include <string>

#include "base/Value.h"

namespace ravelo {

// Who plays: the last login that a server has confirmed. The name on the player's record, the key of his
// requests and the network whose friends he sees (Settings::NETWORK) follow from it. A configuration that
// comes later has no say. The device remembers one for each server (KnownServer).
class Login {
 public:
  // As servers name a player: {idExternal: "7|fb", authKey, network, connected}. Without a name it is the
  // device's own guest.
  static void confirm(const Value& player);

  // By what name the server knows this device's player: "id|network". A new one knows a guest by the device.
  static std::string name();
  static std::string nameOfDevice();
};

}  // namespace ravelo
