#pragma once

#include "match3/board/FieldCoord.h"

namespace ravelo {

class Match3Logic;
class Value;

// Moves from outside: of a bot, or of a log that is played again. What doesn't fit the board is refused, and
// then nothing has happened.
namespace MovesReplay {

// Two neighbours of the window that may move.
bool swap(Match3Logic& level, FieldCoord from, FieldCoord to);

// An entry of a MovesLog.
bool play(Match3Logic& level, const Value& entry);

}  // namespace MovesReplay

}  // namespace ravelo
