#pragma once

namespace ravelo {

class ActionBase;

// How each kind of record plays. ActionFactories knows which function belongs to which record; the families
// stand in files of their own.
namespace Actions {

// DropMovement.cpp: how drops travel.
void swap(ActionBase& action);
void wrongSwap(ActionBase& action);
void turnRound(ActionBase& action);     // by the booster that swaps two drops
void verticalMove(ActionBase& action);  // along gravity, also when that points sideways
void diagonalMove(ActionBase& action);
void portalMove(ActionBase& action);
void jump(ActionBase& action);  // a drop lands
void shuffle(ActionBase& action);
void moveCamera(ActionBase& action);

// Transforms.cpp: what changes without moving.
void transform(ActionBase& action);
void silentTransform(ActionBase& action);
void addMoves(ActionBase& action);
void autoComplete(ActionBase& action);  // the level is won
void floodRow(ActionBase& action);
void splashCell(ActionBase& action);

// Matches.cpp
void simpleCombination(ActionBase& action);
void transformCombination(ActionBase& action);  // the match makes a special

// Spawns.cpp: what is new on the board.
void dropSpawn(ActionBase& action);
void spawnCloud(ActionBase& action);
void growCloud(ActionBase& action);
void spawnVine(ActionBase& action);
void spawnDust(ActionBase& action);
void spawnInfection(ActionBase& action);  // has no picture

// Collects.cpp: what the goal gets. These play while the board goes on.
void collect(ActionBase& action);
void collectHidden(ActionBase& action);
void collectItem(ActionBase& action);  // a drop that is wanted for its colour or kind
void breakPotion(ActionBase& action);
void openBoxWithBugs(ActionBase& action);

// Destroys.cpp: everything that is hit.
void targetDestroy(ActionBase& action);  // no blast of its own
void massDestroy(ActionBase& action);    // many drops at once
void stripeDestroy(ActionBase& action);
void radiusDestroy(ActionBase& action);
void colorBombDestroy(ActionBase& action);
void paintDestroy(ActionBase& action);
void fireFlyDestroy(ActionBase& action);

// FireFlies.cpp
void fireFlyMove(ActionBase& action);
void fireFlyDive(ActionBase& action);

// Mixes.cpp: a special that was swapped with another drop.
void mix(ActionBase& action);  // no effect of its own
void stripeCrossMix(ActionBase& action);
void tripleStripeCrossMix(ActionBase& action);
void radiusMix(ActionBase& action);
void superBombMix(ActionBase& action);
void colorBombMix(ActionBase& action);
void massTransformMix(ActionBase& action);
void paintMix(ActionBase& action);
void transformAndPaintMix(ActionBase& action);
void fullPaintMix(ActionBase& action);

}  // namespace Actions

}  // namespace ravelo
