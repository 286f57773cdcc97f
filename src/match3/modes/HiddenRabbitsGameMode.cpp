/*
 * Runs levels in which rabbits are uncovered from under ice, with their number kept by
 * RabbitMemory and read from it on demand. A collect event changes nothing here but makes the mode
 * announce that the targets have to be updated. Moves and fire-fly targets are scored by the ice
 * they would hit.
 */
#include "match3/modes/HiddenRabbitsGameMode.h"

#include "match3/actions/ActionDataFactories.h"
#include "match3/board/FieldModel.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/matching/DropsComboData.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {
constexpr int HINT_NEARLY_FREE = 300, HINT_THICK_ICE = 200, HINT_ICE = 100;
constexpr int FIRE_FLY_ICE = 100;
}  // namespace

HiddenRabbitsGameMode::HiddenRabbitsGameMode(Match3Logic& level) : GameModeBase(level), _memory(level) {
  _targetsRootType = {ObjectType::HIDDEN_TARGET};
  level.events().addEventListener<&HiddenRabbitsGameMode::onCollectHidden>(
      Match3EventType::COLLECT_HIDDEN, *this, Match3EventDispatcher::MODE_PRIORITY);
}

void HiddenRabbitsGameMode::beginGame() {
  // Comes before the base start, so that a call of targetCount() from there already reads a
  // deployed memory.
  _memory.deploy();
  GameModeBase::beginGame();
}

int HiddenRabbitsGameMode::targetCount() const {
  return _memory.getTotalNumRabbits();
}

int HiddenRabbitsGameMode::currentCount() const {
  return _memory.numRevealedRabbits();
}

bool HiddenRabbitsGameMode::isTarget(const BaseModel& model) const {
  return BlockerType::isHiddenTarget(model.type) || BlockerType::isHiddenFly(model.type);
}

// The map is dereferenced for both kinds, so a caller with such a model has to pass one. Other
// models are ignored.
void HiddenRabbitsGameMode::collectModel(const DamageMap* map, BaseModel& model, ActionStep& step) {
  if (BlockerType::isHiddenTarget(model.type)) ActionDataFactories::makeCollectHidden(*map, model, step);
  if (BlockerType::isHiddenFly(model.type)) ActionDataFactories::openBoxWithBugs(*map, model, step);
}

void HiddenRabbitsGameMode::onCollectHidden(const Match3Event&) {
  _level.events().dispatchEventWith(Match3EventType::UPDATE_TARGETS);
}

// Each ice blocker on a matched cell adds to the weight of the obstacles. ICE_2 without a rabbit
// below gives 200 and thinner ice over a rabbit 300, so a match on both adds 500.
int HiddenRabbitsGameMode::weighMove(const DropsBaseData& move) const {
  int weight = weighObstacles(move);
  for (const int index : move.cells) {
    const CellModel& cell = _level.field().cellAt(index);
    for (const BlockerModel* blocker : cell.blockers) {
      if (!BlockerType::isIce(blocker->type)) continue;
      const bool isThick = blocker->type == ObjectType::ICE_2;
      const MemoryObject* rabbit = _memory.getRabbitFromCoord(cell.getCoordinate());
      if (rabbit && (rabbit->naked || !isThick))
        weight += HINT_NEARLY_FREE;
      else
        weight += isThick ? HINT_THICK_ICE : HINT_ICE;
    }
  }
  return weight;
}

int HiddenRabbitsGameMode::weighFireFlyTarget(const CellModel& cell) const {
  return _memory.hasBrickToBreak(cell) ? FIRE_FLY_ICE : 0;
}

}  // namespace ravelo
