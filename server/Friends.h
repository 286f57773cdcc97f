#pragma once

#include "base/Value.h"

namespace ravelo {

struct Call;

// What players see of each other, by their public ids.
namespace Friends {

Value describe(Call& call);        // friends.php: level, and whether a gift or a request can be sent today
Value listLevels(Call& call);      // get_friends_levels_for_map: level -> friend
Value listBestScores(Call& call);  // get_4_best_scores, of friends and of everybody
Value listInvited(Call& call);     // getInvitedIds: only the network knows them
Value makePostId(Call& call);      // pid.php

}  // namespace Friends
}  // namespace ravelo
