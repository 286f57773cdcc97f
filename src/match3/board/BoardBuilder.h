#pragma once

namespace ravelo {

class Match3Logic;

// Builds the board of a level from its description, and fills it until the player has a move.
void buildBoard(Match3Logic& level);

}  // namespace ravelo
