#pragma once

#include "base/Value.h"

namespace ravelo {

struct Call;

// Levels begin and end, and their results are kept.
namespace Levels {

// new_game: takes a life, unless unlimited ones run or the last level was never ended.
Value start(Call& call);
// end_game: counts only for the level that was begun. A win gives the life back and opens the next level.
Value end(Call& call);

// A player who was without a connection says that he has reached this level. He gets as many as he can have
// won since he was last heard of.
void catchUp(Call& call, int level);

Value describeResults(const Call& call);  // level number -> record

}  // namespace Levels
}  // namespace ravelo
