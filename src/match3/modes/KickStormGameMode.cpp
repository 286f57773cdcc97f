/*
 * Runs levels whose goal is the number of storms on the board, while a black and a white kind
 * spread on their own. At the end of a user move each kind may expand: it first ages one young
 * storm if the kind has stages, then puts a new young storm in place of a drop beside a grown one.
 * The goal is counted from the field, so new storms raise it.
 */
#include "match3/modes/KickStormGameMode.h"

#include <algorithm>

#include "match3/actions/ActionDataFactories.h"
#include "match3/board/FieldModel.h"
#include "match3/matching/DropsComboData.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {

constexpr int HINT_STORM = 100;
constexpr int FIRE_FLY_STORM = 100;

// What a storm swallows, the first kinds before the others.
constexpr ObjectType PREY[] = {ObjectType::DEFAULT,  ObjectType::FLY,  ObjectType::HORIZONTAL,
                               ObjectType::VERTICAL, ObjectType::BOMB, ObjectType::COLOR_BOMB,
                               ObjectType::PAINT};

int countStorms(const CellModel& cell) {
  return static_cast<int>(
      std::count_if(cell.blockers.begin(), cell.blockers.end(),
                    [](const BlockerModel* blocker) { return BlockerType::isStorm(blocker->type); }));
}

template <class Entry>
void addOnce(std::vector<Entry>& list, Entry entry) {
  if (std::find(list.begin(), list.end(), entry) == list.end()) list.push_back(entry);
}

}  // namespace

// A storm that has just grown swallows a drop at once.
void StormBehavior::expand(ActionStep& step) {
  // Black storms have one type for both stages and skip this. Otherwise grow() would find them as
  // young ones and raise their stage.
  if (_kind.young != _kind.grown) grow(step);
  spread(step);
}

void StormBehavior::grow(ActionStep& step) {
  // Young storms beside a grown one go first. Only if there are none does the choice widen to all
  // active young ones, and a single one of them grows.
  std::vector<BlockerModel*> storms = youngBesideGrown();
  if (storms.empty()) storms = _level.field().getActiveBlockersOfType(_kind.young);
  if (storms.empty()) return;
  VectorUtils::shuffle(storms, _random);
  BlockerModel& storm = *storms.front();
  // Taken before setStage() changes the storm, because the action is built from the earlier state
  // as well.
  const FieldObjectData before = storm.getFieldObjectData();
  _level.field().setStage(storm, storm.lives + 1);
  ActionDataFactories::makeCloudGrow(storm, before, step);
}

std::vector<BlockerModel*> StormBehavior::youngBesideGrown() const {
  std::vector<BlockerModel*> young;
  for (const BlockerModel* storm : _level.field().getActiveBlockersOfType(_kind.grown))
    for (const CellModel* cell : cellsBeside(storm->coord())) {
      BlockerModel* top = cell->getBlockerOnTop();
      // A young storm between two grown ones is met twice. Listing it once keeps it from getting a
      // double chance in the shuffle.
      if (top && top->type == _kind.young) addOnce(young, top);
    }
  return young;
}

void StormBehavior::spread(ActionStep& step) {
  FieldModel& field = _level.field();
  std::vector<ItemModel*> drops;
  for (const BlockerModel* storm : field.getActiveBlockersOfType(_kind.grown))
    for (const CellModel* cell : cellsBeside(storm->coord()))
      if (cell->isItemOnTop()) addOnce(drops, cell->item);
  const ItemModel* prey = choosePrey(drops, PREY);
  if (!prey) return;

  // The removed drop is still read for its coordinates below, so it has to outlive its place on
  // the field.
  field.removeDrop(*field.getCell(prey->coord()));  // nobody collects it
  BlockerModel& storm = _level.models().createBlocker(_kind.young);
  field.setBlockerToCell(prey->x, prey->y, storm);
  ActionDataFactories::makeCloudSpawn(storm, step);
}

KickStormGameMode::KickStormGameMode(Match3Logic& level)
    : SpreadingGameMode(level, Match3EventType::SPAWN_CLOUD, Match3EventType::DAMAGE_CLOUD),
      _blackStorms(level, StormBehavior::BLACK),
      _whiteStorms(level, StormBehavior::WHITE) {
  _targetsRootType = {ObjectType::BLACK_STORM, ObjectType::WHITE_STORM};
}

int KickStormGameMode::countGoals() const {
  int storms = 0;
  _level.field().forEachActiveCell([&](const CellModel& cell) { storms += countStorms(cell); });
  return storms;
}

// Black storms go first, so a drop that they swallow is gone before the white ones choose.
void KickStormGameMode::onEndUserMove(ActionStep& step) {
  _blackStorms.tryToExpand(step);
  _whiteStorms.tryToExpand(step);
  SpreadingGameMode::onEndUserMove(step);
}

// Scores the storms next to the match, taking each neighbouring cell once however many matched
// cells touch it, and leaving out the matched cells themselves. One neighbour with a single storm
// and another with two add 100 + 200 = 300 to the weight of the obstacles.
int KickStormGameMode::weighMove(const DropsBaseData& move) const {
  const FieldModel& field = _level.field();
  CellSet match(static_cast<int>(field.cells().size())), beside = match;
  for (const int index : move.cells)
    match.add(index);
  for (const int index : move.cells) {
    const CellModel& cell = field.cellAt(index);
    for (const Direction side : {Direction::RIGHT, Direction::DOWN, Direction::LEFT, Direction::UP})
      if (const CellModel* neighbor = field.getCell(cell.x + dx(side), cell.y + dy(side)))
        beside.add(neighbor->index);
  }
  int weight = weighObstacles(move);
  beside.forEachWithout(match, [&](int index) { weight += HINT_STORM * countStorms(field.cellAt(index)); });
  return weight;
}

int KickStormGameMode::weighFireFlyTarget(const CellModel& cell) const {
  return countStorms(cell) > 0 ? FIRE_FLY_STORM : 0;
}

}  // namespace ravelo
