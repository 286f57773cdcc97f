/*
 * Repeats one fixed step of physics until a step records nothing and no drop is moving, and adds
 * the steps to the caller's run. Inside a step the list of landing drops is filled first, from the
 * movers of the step before, and read last, once it is known which of them have moved on. The
 * speed factor belongs to the level's steps: it grows while the cycle runs and is set back at the
 * end, however the cycle ends.
 */
#include "match3/physics/DropPhysics.h"

#include <algorithm>
#include <utility>

#include "match3/actions/ActionDataFactories.h"
#include "match3/actions/PhysicsConfig.h"
#include "match3/board/FieldModel.h"
#include "match3/damage/DamageChain.h"
#include "match3/events/Match3Debug.h"
#include "match3/fireflies/FireFlyManager.h"
#include "match3/level/GameFieldData.h"
#include "match3/matching/DropsMatcher.h"
#include "match3/spawn/SpawnPointManager.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {

bool isMovement(const ActionData& record) {
  return record.key <= DropActionType::JUMP;  // falls, comes in or lands
}

// Drops that go round in a ring are seen for some seconds, not for minutes: what only moves before the last
// rounds is applied at once.
void skipFirstRounds(const ActionRun& steps) {
  // Of 100 steps the first 60 can be forced and the last 40 stay as they are; a run of 40 or fewer
  // is left alone. One record of another kind keeps its whole step.
  constexpr std::size_t SHOWN_STEPS = 40;
  for (std::size_t i = 0; i + SHOWN_STEPS < steps.size(); ++i)
    if (std::ranges::all_of(steps[i]->records(), isMovement))
      for (ActionData& record : steps[i]->records())
        record.forced = true;
}

}  // namespace

DropPhysics::DropPhysics(Match3Logic& level, SeededRand& random)
    : _level(level), _faller(level.field(), random), _slider(level.field(), random) {}

bool DropPhysics::makeFallingCycle(ActionRun& steps, TriggerDrops triggers) {
  double& speed = _level.steps().basicSpeedFactor;
  bool rests = false;
  // Steps that are already in the run count too: a run that comes in full makes no step and is
  // reported as not at rest.
  while (steps.size() < MAX_STEPS) {
    const StepRef step = _level.steps().makeStep();
    makeStep(*step, std::exchange(triggers, {}));
    rests = step->isEmpty() && _level.field().movingDrops().isEmpty();
    if (rests) break;
    steps.push_back(step);
    if (speed < PhysicsConfig::MAX_SPEED_FACTOR) speed += PhysicsConfig::SPEED_FACTOR_BONUS;
  }
  if (!rests) {
    Match3Debug::error(_level.events(), "DropPhysics::makeFallingCycle - The board does not come to rest");
    _level.gdata().fallError = true;
    skipFirstRounds(steps);
    // No further step will reset the last movers, so it is done here, without noting anyone for a
    // jump.
    _level.field().resetMove([](const ItemModel&) {});
  }
  speed = PhysicsConfig::START_SPEED_FACTOR;
  return rests;
}

void DropPhysics::makeStep(ActionStep& step, const TriggerDrops& triggers) {
  _landing.clear();
  _level.field().resetMove([this](ItemModel& item) { _landing.push_back(&item); });
  if (!_level.field().specials().isEmpty()) releaseBubbles(step);
  // A slide empties the cell it starts from, so the second fall lets drops follow into it within
  // the same step.
  _faller.makeItemsFall(step);
  _slider.makeItemsSlide(step);
  _faller.makeItemsFall(step);
  _level.fireFlyManager().trackMarkedTargets();
  _level.matcher().tick(step, triggers);
  // Supply comes after the matcher, so a new drop is first looked at in the next step.
  _level.spawnPointManager().update(step);
  _level.fireFlyManager().tick(step);
  makeJumps(step);
}

// Bubbles that have reached a save line, and stuck drops that nothing covers any more.
void DropPhysics::releaseBubbles(ActionStep& step) {
  FieldModel& field = _level.field();
  for (const FieldCoord& point : _level.gdata().bubbleOutPoints) {
    const CellModel* cell = field.getCell(point);
    // The mark is set outside the active area too; the loop below destroys the drop only when its
    // cell is inside.
    if (cell && cell->isItemOnTop() && cell->item->traits().floating) cell->item->saved = true;
  }
  field.specials().forEach([&](int index) {
    const CellModel& cell = field.cellAt(index);
    if (!cell.isItemOnTop() || !field.activeBoardArea.isCoordinateActive(cell.x, cell.y)) return;
    const ObjectTraits& traits = cell.item->traits();
    if (traits.stuck || (traits.floating && cell.item->saved))
      _level.damage().destroyTarget(*cell.item, step);
  });
}

// Also for drops that this step has destroyed: the screen skips those.
void DropPhysics::makeJumps(ActionStep& step) {
  // The pointers outlive a destroyed drop, because the factory keeps its models until the level
  // ends.
  for (const ItemModel* item : _landing)
    if (!item->inMove && item->traits().rootType != ObjectType::STONE)
      ActionDataFactories::makeJump(*_level.field().getCell(item->x, item->y), _level.field(), step);
}

}  // namespace ravelo
