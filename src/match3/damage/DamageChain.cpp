#include "match3/damage/DamageChain.h"

#include "match3/actions/ActionDataFactories.h"
#include "match3/board/FieldModel.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

DamageChain::DamageChain(Match3Logic& level)
    : damagePull(level.field().fieldSizeX * level.field().fieldSizeY), _level(level) {}

void DamageChain::setLogicalData(ActionRun& steps, const DamageInfo& newCause) {
  _steps = &steps;
  cause = newCause;
  damagePull.reset();
}

void DamageChain::endStep() {
  damagePull.reset();
  cause = {};
}

void DamageChain::destroyTarget(BaseModel& target, ActionStep& step, bool) {
  hit(target, step, true, {}, nullptr);
}

void DamageChain::massDestroyTargets(std::span<BaseModel* const> targets, bool, BaseModel* parent) {
  const StepRef step = _level.steps().makeStep();
  makeDamageForTargets(targets, *step, true, parent);
  if (!step->isEmpty()) _steps->push_back(step);
}

void DamageChain::useBooster(int, int, BoosterType) {}

void DamageChain::makeDamageForTargets(std::span<BaseModel* const> targets, ActionStep& step, bool selfScore,
                                       BaseModel* parent) {
  for (BaseModel* target : targets)
    hit(*target, step, selfScore, targets, parent);
}

void DamageChain::makeMatchingSplashDamageForTargets(std::span<BaseModel* const>, ActionStep&) {}

void DamageChain::fireFlyAttack(ActionStep&) {}

void DamageChain::activateTimedInStep(ActionStep&) {}

bool DamageChain::hasActivatedBombs() const {
  return false;
}

void DamageChain::activateSecondBombBlow() {}

void DamageChain::hit(BaseModel& target, ActionStep& step, bool selfScore, std::span<BaseModel* const>,
                      BaseModel*) {
  if (target.lives <= 0) return;
  const auto map = _maps.borrow();
  map->create(target.traits().damage, DamageMapData::of(target), _level.field(), damagePull);
  ActionDataFactories::makeDamage(*map, target, step, selfScore);
  _level.field().takeDamage(target, step);
}

}  // namespace ravelo
