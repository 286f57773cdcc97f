#pragma once

#include <string>

#include "base/Value.h"

namespace ravelo {

// Which server the game plays with. What the device keeps of a player belongs to it: who is logged in, the
// record, copies of what it has told, and what it has yet to hear.
//
// A server elsewhere is known by its address; only the game's own has a fixed name, since it may move. The
// player's own one, on this machine, has another address at each start, and so names itself. Until it does,
// it is taken for the last one that was here. One that tells no name is known by its address, too.
namespace KnownServer {

std::string name();  // "" for one on this machine that has never told its name
void open();         // its folder on the device

// What a configuration says of the server that has sent it.
bool isAnother(const Value& configuration);  // than it was taken for
void meet(const Value& configuration);       // and opens its folder

}  // namespace KnownServer

}  // namespace ravelo
