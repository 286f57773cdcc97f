#pragma once

#include <string_view>

#include "base/Value.h"

namespace ravelo {

struct Call;

// What players see of each other, by their external ids.
namespace Friends {

Value describe(Call& call);        // friends.php: level, and whether a gift or a request can be sent today
Value listLevels(Call& call);      // get_friends_levels_for_map: level -> friend
Value listBestScores(Call& call);  // get_4_best_scores, of friends and of everybody
Value makePostId(Call& call);      // pid.php

// Whom a player has invited, the network alone can tell the game. That a friend has come, his own login
// proves: then the player gets his coins, once a friend, and hears of it at his next start.
Value noteInvited(Call& call);  // friendsInvited
Value listInvited(Call& call);  // getInvitedIds
void thankForInviting(Call& call, std::string_view newcomer);
Value describeNews(const Call& call);  // in an account
Value forgetNews(Call& call);          // notificationViewed

}  // namespace Friends
}  // namespace ravelo
