/*
 * Spreads dust over the board and counts the cells that have it. MagicDustBehavior decides after
 * swaps, fire-fly hits and destroyed drops whether dust reaches a cell, and lays it through
 * toColor(). The mode counts open and dusted cells once at the start and then adds one for each
 * DUST_EXPAND event. Scores for moves and fire-flies are read from the current field.
 */
#include "match3/modes/MagicDustGameMode.h"

#include <algorithm>
#include <cstdlib>

#include "match3/actions/ActionDataFactories.h"
#include "match3/board/FieldModel.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/fireflies/FireFlyManager.h"
#include "match3/matching/DropsMatcher.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {

constexpr int HINT_SPREADS = 200;
constexpr int FIRE_FLY_NO_DUST = 100, FIRE_FLY_BLOCKER_WITHOUT_DUST = 90, FIRE_FLY_BLOCKER = 80;

bool hasDust(const CellModel& cell) {
  return cell.getBlockerByType(ObjectType::DUST);
}
bool hasStone(const CellModel& cell) {
  return cell.item && cell.item->type == ObjectType::STONE;
}

// Only blockers hold dust back, and of these neither locks nor dust itself. Stones do so for fire-flies and
// matches, but not for the blasts of specials.
bool isClear(const CellModel& cell) {
  return std::all_of(cell.blockers.begin(), cell.blockers.end(), [](const BlockerModel* blocker) {
    return blocker->type == ObjectType::DUST || blocker->type == ObjectType::ANTI_MOVE;
  });
}
bool isDustBlocked(const CellModel& cell) {
  return hasStone(cell) || !isClear(cell);
}

bool isStripe(const BaseModel& model) {
  return ItemType::isStriped(model.traits().rootType);
}

}  // namespace

// Where dust spreads.

CellModel& MagicDustBehavior::cellOf(const BaseModel& model) const {
  return *_level.field().getCell(model.coord());
}

void MagicDustBehavior::toColor(CellModel& cell, ActionStep& step) {
  // A cell gets one dust at most, so callers may offer it to the same cell repeatedly without
  // checking first.
  if (cell.closed || hasDust(cell)) return;
  BlockerModel& dust = _level.models().createBlocker(ObjectType::DUST);
  _level.field().setBlockerToCell(cell.x, cell.y, dust);
  ActionDataFactories::makeDustSpawn(dust, step);
}

// A mix carries the dust of one of its cells to the other.
void MagicDustBehavior::onSuccessfulSwitch(ItemModel& master, ItemModel& slave, ActionStep& step) {
  if (!_level.matcher().canSwapToMix(master, slave)) return;
  // If this line has just dusted the slave's cell, the next one offers dust back to the master,
  // where toColor() drops it.
  if (hasDust(cellOf(master))) toColor(cellOf(slave), step);
  if (hasDust(cellOf(slave))) toColor(cellOf(master), step);
}

// Only dives of fire-flies matter here. A striped fly sweeps both ways from its landing cell,
// along the row for HORIZONTAL and along the column otherwise. Other types dust the landing cell
// alone, and a bomb also the cells around it.
void MagicDustBehavior::onTileHit(const DamageInfo& damage, ActionStep& step) {
  if (!damage.isDive()) return;
  const FireFlyData& fly = *damage.fireFly;
  const FieldCoord to{fly.toX, fly.toY};
  if (ItemType::isStriped(fly.type)) {
    const Direction way = fly.type == ObjectType::HORIZONTAL ? Direction::RIGHT : Direction::DOWN;
    spreadAlong(to, way, fly.dust, step);
    spreadAlong(to, opposite(way), fly.dust, step);
    return;
  }

  FieldModel& field = _level.field();
  CellModel& center = *field.getCell(to);
  // An obstacle on the landing cell stops the whole area of a bomb, not just that cell.
  if (!fly.dust || isDustBlocked(center)) return;
  toColor(center, step);
  if (fly.type != ObjectType::BOMB) return;
  for (int y = to.y - 1; y <= to.y + 1; ++y)
    for (int x = to.x - 1; x <= to.x + 1; ++x)
      if (field.activeBoardArea.isCoordinateActive(x, y) && !isDustBlocked(*field.getCell(x, y)))
        toColor(*field.getCell(x, y), step);
}

// A stripe takes dust along from each dusted cell up to the next obstacle.
void MagicDustBehavior::spreadAlong(FieldCoord from, Direction way, bool carries, ActionStep& step) {
  FieldModel& field = _level.field();
  // The walk ends at the border of the active board. Starting without dust over an open, a dusted,
  // an open, a stone and an open cell, it dusts just the third: the second cell starts the
  // carrying and the stone ends it.
  for (int x = from.x, y = from.y; field.activeBoardArea.isCoordinateActive(x, y);
       x += dx(way), y += dy(way)) {
    CellModel& cell = *field.getCell(x, y);
    if (isDustBlocked(cell))
      carries = false;
    else if (carries)
      toColor(cell, step);
    else
      carries = hasDust(cell);
  }
}

void MagicDustBehavior::targetDamage(const BaseModel& target, ActionStep& step,
                                     std::span<BaseModel* const> siblings, const DamageInfo& cause,
                                     const BaseModel* parent) {
  // With a parent, the path of its blast decides. Without one, the target shares the dust of the
  // drops destroyed with it, provided that one of their cells has dust and neither a stone nor a
  // blocker that holds it back.
  const bool reached = parent ? isReachedByBlast(target, *parent, cause)
                              : std::any_of(siblings.begin(), siblings.end(), [this](const BaseModel* other) {
                                  const CellModel& cell = cellOf(*other);
                                  return hasDust(cell) && !isDustBlocked(cell);
                                });
  if (reached) toColor(cellOf(target), step);

  // If the cause names both partners of a mix, their own cells trade dust too. Here only blockers
  // hold it back, not stones.
  if (!cause.master || !cause.slaver) return;
  CellModel &master = cellOf(*cause.master), &slave = cellOf(*cause.slaver);
  if (hasDust(slave) && isClear(slave)) toColor(master, step);
  if (hasDust(master) && isClear(master)) toColor(slave, step);
}

// Whether the blast of a special has brought dust to a drop that it destroyed.
bool MagicDustBehavior::isReachedByBlast(const BaseModel& target, const BaseModel& parent,
                                         const DamageInfo& cause) const {
  // A striped slaver becomes the source of the path only if the parent is not striped itself. Dust
  // on the slaver's cell counts as carried in either case.
  const bool slaveIsStripe = !isStripe(parent) && cause.slaver && isStripe(*cause.slaver);
  const CellModel& source = cellOf(slaveIsStripe ? *cause.slaver : parent);
  const bool carries = hasDust(source) || (cause.slaver && hasDust(cellOf(*cause.slaver)));
  if (slaveIsStripe || isStripe(parent)) return isReachedByStripe(cellOf(target), source, carries);
  // No stripe is involved here, so there is no path to follow. If the cause has a master, the
  // parent's own cell needs dust and no blocker in the way; otherwise dust on the parent's or the
  // slaver's cell is enough.
  return cause.master ? hasDust(source) && isClear(source) : carries;
}

// Along the longer way from the stripe to the target: dusted cells give dust, obstacles take it.
bool MagicDustBehavior::isReachedByStripe(const CellModel& target, const CellModel& stripe,
                                          bool carries) const {
  const int wayX = target.x - stripe.x, wayY = target.y - stripe.y;
  const bool isRow = std::abs(wayX) > std::abs(wayY);
  const int length = isRow ? std::abs(wayX) : std::abs(wayY);
  const Direction way = isRow ? directionOf(wayX, 0) : directionOf(0, wayY);
  // The walk keeps to the target's own row or column, even if the stripe stands in another. With
  // the stripe at x = 2 and the target at x = 5 in one row it visits 2, 3 and 4. The target itself
  // only has to be clear. If both are the same cell, the loop is skipped and the carried dust
  // decides.
  for (int i = length; i > 0; --i) {
    const CellModel& cell = *_level.field().getCell(target.x - i * dx(way), target.y - i * dy(way));
    carries = isClear(cell) && (carries || hasDust(cell));
  }
  return carries && isClear(target);
}

// The goal.

MagicDustGameMode::MagicDustGameMode(Match3Logic& level) : GameModeBase(level), _behavior(level) {
  level.communicator().addListener(_behavior);
  level.events().addEventListener<&MagicDustGameMode::onDustExpand>(Match3EventType::DUST_EXPAND, *this,
                                                                    Match3EventDispatcher::MODE_PRIORITY);
}

void MagicDustGameMode::beginGame() {
  // The counters are added to and not reset, so this must run just once for each mode object.
  for (const CellModel& cell : _level.field().cells()) {
    if (cell.closed) continue;
    ++_targetCount;
    if (hasDust(cell)) ++_currentCount;
  }
  GameModeBase::beginGame();
}

void MagicDustGameMode::onDustExpand(const Match3Event&) {
  // The field is not looked at again, so the count stays right only with exactly one event for
  // each newly dusted cell.
  ++_currentCount;
  _level.events().dispatchEventWith(Match3EventType::UPDATE_TARGETS);
}

// The cells without dust, and what holds it back there.
int MagicDustGameMode::calcTargetPoints() const {
  // An undusted cell with a blocker of two lives gives 1 + 2 = 3 points. A locked stone also gives
  // 1 + 2, because the lock is left out of the blockers and counted with the stone.
  int points = 0;
  for (const CellModel& cell : _level.field().cells()) {
    if (cell.closed || hasDust(cell)) continue;
    ++points;
    for (const BlockerModel* blocker : cell.blockers)
      if (blocker->type != ObjectType::ANTI_MOVE) points += blocker->lives;
    if (hasStone(cell)) points += cell.getBlockerByType(ObjectType::ANTI_MOVE) ? 2 : 1;
  }
  return points;
}

// Without dust in the match there is nothing to spread and the score is 0. Dust is itself a
// blocker, so dusted cells are not free: one dusted and two empty cells give 2 * 200 = 400.
int MagicDustGameMode::weighMove(const DropsBaseData& move) const {
  bool touchesDust = false;
  int freeCells = 0;
  for (const int index : move.cells) {
    const CellModel& cell = _level.field().cellAt(index);
    touchesDust |= hasDust(cell);
    if (cell.blockers.empty()) ++freeCells;
  }
  return touchesDust ? HINT_SPREADS * freeCells : 0;
}

// Has to run for each fire-fly before its targets are weighed, or the answer for the previous
// start would still be used.
void MagicDustGameMode::prepareFireFlyTargets(FieldCoord from) {
  _startsOnDust = _level.field().hasDustAtCoord(from);
}

// A fly that starts on dust prefers cells without it, at 100 or at 90 with a blocker. In the
// remaining cases only a blocker attracts it, at 80.
int MagicDustGameMode::weighFireFlyTarget(const CellModel& cell) const {
  const bool blocked = hasRandomBlocker(cell);
  if (_startsOnDust && !hasDust(cell)) return blocked ? FIRE_FLY_BLOCKER_WITHOUT_DUST : FIRE_FLY_NO_DUST;
  return blocked ? FIRE_FLY_BLOCKER : 0;
}

}  // namespace ravelo
