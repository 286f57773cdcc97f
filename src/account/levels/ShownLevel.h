#pragma once

namespace ravelo {

// The furthest level that the player has been led to on the map, where the avatar walks on after a win and a
// lesson may follow. The device remembers it, so that both still come if the game ends before them.
namespace ShownLevel {

void keep();         // he has been led to the furthest that is open, or plays already
bool isOneBehind();  // the last win is still to be shown

}  // namespace ShownLevel

}  // namespace ravelo
