/*
 * Searches the cells that feed a given one twice, depth first: once for a visible spawn point
 * behind an unbroken run of drops, then for a cell outside the window. The first hit ends a
 * search.
 */
#include "match3/spawn/OutScreenSpawnCoordFinder.h"

#include "match3/board/FieldModel.h"

namespace ravelo {

namespace {

// Cells can feed each other in a ring, where neither search would end without this bound.
constexpr int MAX_DEPTH = 15;  // cells upstream

bool isInWindow(const FieldModel& field, const CellModel& cell) {
  return field.activeBoardArea.isCoordinateActive(cell.x, cell.y);
}

bool isFedByVisibleSpawnPoint(const FieldModel& field, const CellModel& cell, int depth) {
  if (depth == 0) return false;
  for (const CellModel* feeder : cell.getTilesLeadingToSelfByFall()) {
    if (feeder->spawn() && isInWindow(field, *feeder)) return true;
    // An empty, blocked or antimove cell breaks the run and ends this branch.
    if (!feeder->antimove && !feeder->blocked && feeder->item &&
        isFedByVisibleSpawnPoint(field, *feeder, depth - 1))
      return true;
  }
  return false;
}

// Goes through the window's cells whatever they hold, and never past the first cell outside.
CellModel* findUpstream(const FieldModel& field, const CellModel& cell, int depth) {
  if (depth == 0) return nullptr;
  for (CellModel* feeder : cell.getTilesLeadingToSelfByFall()) {
    CellModel* found = feeder;
    // An unfit cell outside ends only its own branch; the next feeder is still tried.
    if (isInWindow(field, *feeder))
      found = findUpstream(field, *feeder, depth - 1);
    else if (!feeder->isEnabledForTransform())
      found = nullptr;
    if (found) return found;
  }
  return nullptr;
}

}  // namespace

CellModel* findSpawnCellOutsideScreenLeadingTo(FieldModel& field, CellModel& cellInsideScreen) {
  if (isFedByVisibleSpawnPoint(field, cellInsideScreen, MAX_DEPTH)) return nullptr;
  return findUpstream(field, cellInsideScreen, MAX_DEPTH);
}

}  // namespace ravelo
