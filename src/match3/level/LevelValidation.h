#pragma once

namespace ravelo {

class Match3EventDispatcher;
struct LevelConfig;

// The last look at a level that has been read. What a board cannot hold is left out, with a message. False
// when the level cannot be played: the bus has heard why.
bool validate(LevelConfig& config, Match3EventDispatcher& bus);

}  // namespace ravelo
