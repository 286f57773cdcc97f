#pragma once

#include "base/Value.h"

namespace ravelo {

struct Call;
class Form;

// The first server that the game talks to (setup.php): who am I, where is everything, how do I stand?
namespace Setup {

Value sendGameData(
    Call& call);  // getGameData: with loadUserAuthData a key, with a key the account and the tables
// getUserData. A game that has been played without a connection sends its record ("full_user_data") and need
// not have a key yet: then the account brings one.
Value sendAccount(Call& call);
Value readRecord(const Form& form);
// loadUserAuthData: of somebody who has done or paid for something here. He may have logged in since.
Value sendKey(Call& call);
// takeFoundGame: a device that has won no level yet goes on with the game of another one, of which NEW_GAME
// in the configuration has told.
Value giveFoundGame(Call& call);

}  // namespace Setup
}  // namespace ravelo
