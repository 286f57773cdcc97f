#include "match3/modes/SpreadingGameMode.h"

#include <algorithm>
#include <utility>

#include "match3/actions/ActionData.h"
#include "match3/board/FieldModel.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/level/LevelConfig.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

SpreadingBehavior::SpreadingBehavior(Match3Logic& level) : _level(level), _random(level.config().randomSeed) {
  level.communicator().addListener(*this);
}

void SpreadingBehavior::tryToExpand(ActionStep& step) {
  if (std::exchange(_armed, false)) expand(step);
}

void SpreadingBehavior::onBlockerHit(BlockerModel& blocker, ActionStep&) {
  if (isOwnKind(blocker.type)) _armed = false;
}

std::vector<CellModel*> SpreadingBehavior::cellsBeside(FieldCoord coord) const {
  std::vector<CellModel*> cells;
  for (const Direction way : {Direction::RIGHT, Direction::LEFT, Direction::DOWN, Direction::UP})
    if (CellModel* cell = _level.field().getCell(coord.x + dx(way), coord.y + dy(way))) cells.push_back(cell);
  return cells;
}

ItemModel* SpreadingBehavior::choosePrey(std::vector<ItemModel*>& drops, std::span<const ObjectType> kinds) {
  VectorUtils::shuffle(drops, _random);
  for (const ObjectType kind : kinds)
    for (ItemModel* drop : drops)
      if (drop->type == kind) return drop;
  return nullptr;
}

SpreadingGameMode::SpreadingGameMode(Match3Logic& level, Match3EventType spawned, Match3EventType hit)
    : GameModeBase(level) {
  constexpr int PRIORITY = Match3EventDispatcher::MODE_PRIORITY;
  level.events().addEventListener<&SpreadingGameMode::onSpawn>(spawned, *this, PRIORITY);
  level.events().addEventListener<&SpreadingGameMode::onHit>(hit, *this, PRIORITY);
}

void SpreadingGameMode::beginGame() {
  _count = _initialCount = countGoals();
  GameModeBase::beginGame();
}

void SpreadingGameMode::endGame() {
  _finishTargetPoints = std::min(_finishTargetPoints, calcTargetPoints());
}

void SpreadingGameMode::onSpawn(const Match3Event&) {
  changeCount(1);
}

void SpreadingGameMode::onHit(const Match3Event& event) {
  const auto* record = event.get<const ActionData*>();
  if (record && (*record)->nextType == ObjectType::NONE) changeCount(-1);
}

void SpreadingGameMode::changeCount(int change) {
  _count += change;
  _level.events().dispatchEventWith(Match3EventType::UPDATE_TARGETS);
}

}  // namespace ravelo
