#pragma once

#include <string>

namespace ravelo {

class Match3Logic;

// All that is known of the level that ends now, for those who make levels: how it went, and every move, so
// that it can be played again.
namespace LevelReport {

std::string pack(int level, int score, int star, int success, bool surrender, Match3Logic& ended);

}  // namespace LevelReport

}  // namespace ravelo
