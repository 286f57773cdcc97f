#pragma once

#include "base/Value.h"

namespace ravelo {

struct Call;

// The first server that the game talks to (setup.php): who am I, where is everything, how do I stand?
namespace Setup {

Value sendGameData(
    Call& call);  // getGameData: with loadUserAuthData a key, with a key the account and the tables
Value sendAccount(Call& call);  // getUserData
Value sendKey(Call& call);      // loadUserAuthData
// changeNetwork, setActiveBalance, disconnect: there are only guests here.
Value refuseNetwork(Call& call);

}  // namespace Setup
}  // namespace ravelo
