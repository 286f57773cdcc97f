#pragma once

#include <string>
#include <vector>

#include "server/Content.h"

namespace ravelo {

// What is wrong with products and promotions, each with its file and the names that exist: a player would pay
// and get nothing, or an offer would never show.
std::vector<std::string> mistakesInOffers(const Content& content);

}  // namespace ravelo
