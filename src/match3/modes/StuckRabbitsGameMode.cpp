#include "match3/modes/StuckRabbitsGameMode.h"

#include <algorithm>

#include "match3/actions/ActionDataFactories.h"
#include "match3/board/FieldModel.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/level/LevelConfig.h"
#include "match3/matching/DropsComboData.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {

constexpr int HINT_STUCK = 400, HINT_COVERED_STUCK = 200, HINT_ICE_BLOCK = 100, HINT_OBSTACLE = 50;
constexpr int STRONG_COVER = 3;  // lives
constexpr int FIRE_FLY_STUCK = 100, FIRE_FLY_BLOCKER = 80;

int countStuckDrops(const LevelConfig& config) {
  int drops = 0;
  for (const auto& row : config.tileMap)
    for (const auto& codes : row)
      drops += static_cast<int>(std::count(codes.begin(), codes.end(), traits(ObjectType::STUCK).code));
  return drops;
}

// What a match beside this cell does for the goal.
int weighNeighbor(const CellModel& cell) {
  const BlockerModel* top = cell.getBlockerOnTop();
  int weight = 0;
  if (cell.item && cell.item->traits().stuck)
    weight = top && top->lives >= STRONG_COVER ? HINT_COVERED_STUCK : HINT_STUCK;
  else if (cell.item && cell.item->type == ObjectType::STONE)
    weight = HINT_OBSTACLE;
  if (top && BlockerType::isIceBlock(top->type)) return weight + HINT_ICE_BLOCK;
  return cell.antimove || cell.blocked ? weight + HINT_OBSTACLE : weight;
}

}  // namespace

StuckRabbitsGameMode::StuckRabbitsGameMode(Match3Logic& level)
    : GameModeBase(level), _targetCount(countStuckDrops(level.config())) {
  _targetsRootType = {ObjectType::STUCK};
  level.events().addEventListener<&StuckRabbitsGameMode::onCollectStuck>(
      Match3EventType::COLLECT_STUCK, *this, Match3EventDispatcher::MODE_PRIORITY);
}

bool StuckRabbitsGameMode::isTarget(const BaseModel& model) const {
  return model.type == ObjectType::STUCK;
}

void StuckRabbitsGameMode::collectModel(const DamageMap*, BaseModel& model, ActionStep& step) {
  if (isTarget(model)) ActionDataFactories::makeCollect(DropActionType::COLLECT_STUCK, model, step);
}

void StuckRabbitsGameMode::onCollectStuck(const Match3Event&) {
  if (_currentCount < _targetCount) ++_currentCount;
  _level.events().dispatchEventWith(Match3EventType::UPDATE_TARGETS);
}

// A neighbour of two cells of the match counts twice.
int StuckRabbitsGameMode::weighMove(const DropsBaseData& move) const {
  const FieldModel& field = _level.field();
  int weight = 0;
  for (const int index : move.cells) {
    const CellModel& cell = field.cellAt(index);
    for (const Direction side : {Direction::RIGHT, Direction::DOWN, Direction::LEFT, Direction::UP}) {
      const CellModel* beside = field.getCell(cell.x + dx(side), cell.y + dy(side));
      if (beside && !beside->isEmpty()) weight += weighNeighbor(*beside);
    }
  }
  return weight;
}

int StuckRabbitsGameMode::weighFireFlyTarget(const CellModel& cell) const {
  if (cell.blocked && cell.item && cell.item->traits().stuck) return FIRE_FLY_STUCK;
  return hasRandomBlocker(cell) ? FIRE_FLY_BLOCKER : 0;
}

}  // namespace ravelo
