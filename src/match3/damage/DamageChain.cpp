#include "match3/damage/DamageChain.h"

#include "match3/actions/ActionDataFactories.h"
#include "match3/board/FieldModel.h"
#include "match3/fireflies/FireFlyManager.h"
#include "match3/modes/GameModeBase.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {

DamageMapKind mapOf(BoosterType booster) {
  if (booster == BoosterType::BOMB) return DamageMapKind::ACTIVATE_BIG_BOMB;
  return booster == BoosterType::COLOR_BOMB ? DamageMapKind::COLOR_BOOSTER : DamageMapKind::ACTIVATE;
}

void aim(DamageMap& map, BoosterType booster, FieldCoord cell, FieldModel& field, DamagePull& damagePull) {
  const ItemModel* drop = field.getItem(cell.x, cell.y);
  map.create(mapOf(booster), {.center = cell, .masterColor = drop ? drop->color : ItemColor::NONE}, field,
             damagePull);
}

// What a fire-fly lands on, also where the step has hit already.
BaseModel* findLandingTarget(const CellModel& cell) {
  for (int place = 0; place < cell.stackSize(); ++place) {
    BaseModel* model = cell.stackAt(place);
    if (model->traits().destructible) return model;
    if (model->traits().shield) break;
  }
  return nullptr;
}

}  // namespace

DamageChain::DamageChain(Match3Logic& level)
    : damagePull(static_cast<int>(level.field().cells().size())), _level(level) {}

void DamageChain::setLogicalData(ActionRun& steps, const DamageInfo& newCause) {
  _steps = &steps;
  cause = newCause;
  damagePull.reset();
}

void DamageChain::addStep(const StepRef& step) {
  if (!step->isEmpty()) _steps->push_back(step);
}

void DamageChain::endStep() {
  damagePull.reset();
  cause = {};
}

// Hits that other rules start.

void DamageChain::destroyTarget(BaseModel& target, ActionStep& step, bool doubleDamage) {
  if (doubleDamage)
    doubleHit(target, step, nullptr);
  else
    hit(target, step, false, {}, nullptr);
}

void DamageChain::massDestroyTargets(std::span<BaseModel* const> targets, bool doubleDamage,
                                     BaseModel* parent) {
  if (targets.empty()) return;
  const StepRef step = _level.steps().makeStep();
  if (doubleDamage)
    for (BaseModel* target : targets)
      doubleHit(*target, *step, parent);
  else
    makeDamageForTargets(targets, *step, false, parent);
  addStep(step);
}

void DamageChain::useBooster(int x, int y, BoosterType booster) {
  if (booster == BoosterType::NONE) return;
  const auto map = _maps.borrow();
  aim(*map, booster, {x, y}, _level.field(), damagePull);
  const StepRef step = _level.steps().makeStep();
  ActionDataFactories::makeBoosterDamage(x, y, booster, *map, *step);
  addStep(step);
  massDestroyTargets(map->targets);
}

std::vector<FieldCoord> DamageChain::reachOf(BoosterType booster, FieldCoord cell) const {
  FieldModel& field = _level.field();
  DamagePull reached(static_cast<int>(field.cells().size()));
  DamageMap map;
  aim(map, booster, cell, field, reached);
  std::vector<FieldCoord> cells;
  for (const CellModel& each : field.cells())
    if (reached.isDamageIn(each.index)) cells.push_back(each.getCoordinate());
  return cells;
}

// The chain.

void DamageChain::makeDamageForTargets(std::span<BaseModel* const> targets, ActionStep& step, bool selfScore,
                                       BaseModel* parent) {
  for (BaseModel* target : targets)
    hit(*target, step, selfScore, targets, parent);
}

void DamageChain::hit(BaseModel& target, ActionStep& step, bool selfScore,
                      std::span<BaseModel* const> siblings, BaseModel* parent) {
  // A large blocker is listed once for each cell that was reached, and may be gone before the last.
  if (target.lives <= 0) return;
  const ObjectTraits& traits = target.traits();
  const auto map = _maps.borrow();
  map->create(traits.damage, DamageMapData::of(target), _level.field(), damagePull);
  _level.gameMode().collectModel(map.get(), target, step);
  if (!traits.collect) ActionDataFactories::makeDamage(*map, target, step, selfScore);
  notifyHit(target, step);
  _level.field().takeDamage(target, step);

  const bool splashes = target.lives <= 0 && traits.splashMaker;
  if (splashes) {
    launchFireFly(target);
    _level.gameMode().targetDamage(target, step, siblings, cause, parent);
  }
  activate(*map, step, splashes ? &target : nullptr);
  if (splashes) splash(DamageMapKind::SPLASH, target, step, &target);
}

// Only the target itself takes the double damage, and it neither splashes nor counts for the mode's rules of
// destruction.
void DamageChain::doubleHit(BaseModel& target, ActionStep& step, BaseModel* parent) {
  if (target.lives <= 0) return;
  const auto map = _maps.borrow();
  map->create(target.traits().damage, DamageMapData::of(target), _level.field(), damagePull);
  _level.gameMode().collectModel(map.get(), target, step);
  if (!target.traits().collect) ActionDataFactories::makeDoubleDamage(*map, target, step, false);
  notifyHit(target, step);
  _level.field().takeDoubleDamage(target, step);
  if (target.lives <= 0) launchFireFly(target);
  activate(*map, step, parent);
}

void DamageChain::activate(const DamageMap& map, ActionStep& step, BaseModel* parent) {
  if (map.type != DamageType::TRANSFORM) return makeDamageForTargets(map.targets, step, false, parent);
  for (BaseModel* target : map.targets) {
    auto& drop = static_cast<ItemModel&>(*target);
    _level.gameMode().transformModel(drop, ObjectType::NONE, map.masterColor, step);
    ActionDataFactories::makeSilentTransform(
        _level.field().transformDrop(drop, ObjectType::NONE, map.masterColor), step);
  }
}

void DamageChain::notifyHit(BaseModel& target, ActionStep& step) {
  if (ItemModel* drop = asItem(&target))
    _level.communicator().onItemHit(*drop, step);
  else
    _level.communicator().onBlockerHit(static_cast<BlockerModel&>(target), step);
}

void DamageChain::launchFireFly(const BaseModel& destroyed) {
  if (destroyed.traits().rootType != ObjectType::FLY) return;
  const FieldCoord from = destroyed.coord();
  _level.fireFlyManager().takeOff(from, ObjectType::DEFAULT, destroyed.color,
                                  _level.field().hasDustAtCoord(from));
}

void DamageChain::splash(DamageMapKind kind, const BaseModel& maker, ActionStep& step, BaseModel* parent) {
  const auto map = _maps.borrow();
  map->create(kind, DamageMapData::of(maker), _level.field(), damagePull);
  makeDamageForTargets(map->targets, step, true, parent);
}

void DamageChain::makeMatchingSplashDamageForTargets(std::span<BaseModel* const> targets, ActionStep& step) {
  for (const BaseModel* target : targets)
    if (target->traits().matchingSplashMaker) splash(DamageMapKind::MATCHING_SPLASH, *target, step, nullptr);
}

// What each physics step brings after its matches.

void DamageChain::fireFlyAttack(ActionStep& step) {
  FireFlyManager& fleet = _level.fireFlyManager();
  FieldModel& field = _level.field();
  fleet.moveToDive();
  const auto landedOn = _lists.borrow();
  landedOn->clear();
  const auto map = _maps.borrow();
  while (const auto diver = fleet.getNextDiver()) {
    const FieldCoord to{diver->toX, diver->toY};
    map->create(traits(diver->type).damage, {.center = to, .masterColor = diver->color}, field, damagePull);
    ActionDataFactories::makeDive(*map, *diver, step);
    if (BaseModel* target = findLandingTarget(*field.getCell(to))) landedOn->push_back(target);
    _level.communicator().onTileHit(DamageInfo{.fireFly = &*diver}, step);
    makeDamageForTargets(map->targets, step);
  }
  makeMatchingSplashDamageForTargets(*landedOn, step);
}

// Over the whole board, row by row.
template <class Condition>
void DamageChain::collectSpecials(std::vector<BaseModel*>& drops, Condition condition) const {
  drops.clear();
  FieldModel& field = _level.field();
  field.specials().forEach([&](int index) {
    ItemModel* drop = field.cellAt(index).item;
    if (condition(*drop)) drops.push_back(drop);
  });
}

void DamageChain::activateTimedInStep(ActionStep& step) {
  const auto due = _lists.borrow();
  collectSpecials(*due, [](ItemModel& drop) {
    if (drop.traits().timed) --drop.detonationDelay;
    return drop.detonates();
  });
  if (due->empty()) return;
  const auto map = _maps.borrow();
  map->create(DamageMapKind::ACTIVATE_TIMED, {}, _level.field(), damagePull);
  makeDamageForTargets(map->targets, step);
  makeMatchingSplashDamageForTargets(*due, step);
}

bool DamageChain::hasActivatedBombs() const {
  const FieldModel& field = _level.field();
  bool found = false;
  field.specials().forEach([&](int index) { found |= field.cellAt(index).item->traits().charged; });
  return found;
}

void DamageChain::activateSecondBombBlow() {
  const auto bombs = _lists.borrow();
  collectSpecials(*bombs, [](const ItemModel& drop) { return drop.traits().charged; });
  const StepRef step = _level.steps().makeStep();
  makeDamageForTargets(*bombs, *step);
  addStep(step);
  endStep();
}

}  // namespace ravelo
