#pragma once

#include "base/Value.h"

namespace ravelo {

// Levels are drawn by people and read by the rules. A drawing is a level object with a few friendlier keys;
// content/levels/README.md tells them all.
//
//   "legend": {"i": "default ice_1"},
//   "board": [" ..i.. ",
//             "..iii.."]
namespace LevelDrawing {
// The level object as the rules read it. One without a "board" keeps all but the names in its cells. Throws
// std::runtime_error when the drawing makes no sense.
Value toLevel(const Value& drawing);
}  // namespace LevelDrawing

}  // namespace ravelo
