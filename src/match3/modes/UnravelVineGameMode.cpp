#include "match3/modes/UnravelVineGameMode.h"

#include <algorithm>

#include "match3/actions/ActionDataFactories.h"
#include "match3/board/FieldModel.h"
#include "match3/level/LevelConfig.h"
#include "match3/matching/DropsComboData.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {

constexpr int HINT_LOCK = 200, HINT_TILE = 100;
constexpr int FIRE_FLY_LOCK = 100, FIRE_FLY_TILE = 90;

// What vines cover, the first kinds before the others.
constexpr ObjectType PREY[] = {ObjectType::DEFAULT,  ObjectType::FLY,  ObjectType::HORIZONTAL,
                               ObjectType::VERTICAL, ObjectType::BOMB, ObjectType::COLOR_BOMB,
                               ObjectType::PAINT,    ObjectType::STONE};

bool holdsPrey(const CellModel* cell) {
  return cell->item && std::find(std::begin(PREY), std::end(PREY), cell->item->type) != std::end(PREY);
}

}  // namespace

void UnravelVineBehavior::expand(ActionStep& step) {
  Cells locks, tiles;  // a tile under such a lock, or under a block, does nothing
  _level.field().forEachActiveCell([&](CellModel& cell) {
    if (cell.getBlockerByType(ObjectType::VINE_2))
      locks.push_back(&cell);
    else if (!cell.blocked && cell.getBlockerByType(ObjectType::VINE_1))
      tiles.push_back(&cell);
  });
  VectorUtils::shuffle(locks, _random);
  const double chance = _random.nextDouble();
  const bool canGrow = std::any_of(tiles.begin(), tiles.end(), &holdsPrey);
  const bool growsFirst = canGrow && _level.config().levelVariant.chanceToGrow * 0.01 >= chance;
  if (!growsFirst && spread(locks, tiles, step)) return;
  if (canGrow) grow(tiles, step);
}

void UnravelVineBehavior::grow(Cells& tiles, ActionStep& step) {
  VectorUtils::shuffle(tiles, _random);
  const CellModel* tile = *std::find_if(tiles.begin(), tiles.end(), &holdsPrey);
  setVine(ObjectType::VINE_2, tile->getCoordinate(), step);
}

bool UnravelVineBehavior::spread(const Cells& locks, const Cells& tiles, ActionStep& step) {
  std::vector<ItemModel*> drops;  // one that several vines reach for stands here several times
  for (const Cells* vines : {&locks, &tiles})
    for (const CellModel* vine : *vines)
      for (CellModel* cell : cellsBeside(vine->getCoordinate()))
        if (cell->item && !cell->antimove && !cell->blocked && !cell->getBlockerByType(ObjectType::VINE_1))
          drops.push_back(cell->item);
  const ItemModel* prey = choosePrey(drops, PREY);
  if (prey) setVine(ObjectType::VINE_1, prey->coord(), step);
  return prey;
}

void UnravelVineBehavior::setVine(ObjectType type, FieldCoord coord, ActionStep& step) {
  BlockerModel& vine = _level.models().createBlocker(type);
  _level.field().setBlockerToCell(coord.x, coord.y, vine);
  ActionDataFactories::makeVineSpawn(vine, step);
}

UnravelVineGameMode::UnravelVineGameMode(Match3Logic& level)
    : SpreadingGameMode(level, Match3EventType::SPAWN_VINE, Match3EventType::DESTROY_VINE), _behavior(level) {
  _targetsRootType = {ObjectType::VINE_1};
}

int UnravelVineGameMode::countGoals() const {
  int vines = 0;
  for (const CellModel& cell : _level.field().cells())
    for (const BlockerModel* blocker : cell.blockers)
      if (blocker->type == ObjectType::VINE_1) ++vines;
  return vines;
}

void UnravelVineGameMode::onEndUserMove(ActionStep& step) {
  _behavior.tryToExpand(step);
  SpreadingGameMode::onEndUserMove(step);
}

int UnravelVineGameMode::weighMove(const DropsBaseData& move) const {
  int weight = weighObstacles(move);
  for (const int index : move.cells)
    for (const BlockerModel* blocker : _level.field().cellAt(index).blockers) {
      if (blocker->type == ObjectType::VINE_1) weight += HINT_TILE;
      if (blocker->type == ObjectType::VINE_2) weight += HINT_LOCK;
    }
  return weight;
}

int UnravelVineGameMode::weighFireFlyTarget(const CellModel& cell) const {
  const BlockerModel* top = cell.getBlockerOnTop();
  if (!top || !BlockerType::isVine(top->type)) return 0;
  return top->type == ObjectType::VINE_2 ? FIRE_FLY_LOCK : FIRE_FLY_TILE;
}

}  // namespace ravelo
