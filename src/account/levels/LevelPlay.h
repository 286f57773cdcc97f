#pragma once

#include <functional>

namespace ravelo {

class Match3Logic;

// A level begins and ends: what that means for the player's record, and what the game server hears of it.
// Nothing of a test level is told to anybody.
namespace LevelPlay {

// A refusal is told to the player; `whenRefused` follows, since such a level can't count.
void begin(int level, std::function<void()> whenRefused);

// `ended` is the level as it has come to its end. Progress counts at once, before the server answers.
void end(int level, int score, int star, int success, bool surrender, Match3Logic& ended);

}  // namespace LevelPlay

}  // namespace ravelo
