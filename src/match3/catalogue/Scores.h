#pragma once

namespace ravelo {

// The points of the game. A shape's points for each of its cells stand with the shape.
namespace Scores {
constexpr int ITEM = 20;              // a plain drop, and what most blockers give
constexpr int MULTIPLIER_ACTIVE = 3;  // for what a special, a mix or a booster destroys
constexpr int SCORE_FOR_MOVE = 3000;  // each move left when the level is won
}  // namespace Scores

}  // namespace ravelo
