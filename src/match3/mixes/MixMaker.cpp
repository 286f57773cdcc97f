#include "match3/mixes/MixMaker.h"

#include <algorithm>
#include <utility>

#include "match3/actions/ActionDataFactories.h"
#include "match3/board/FieldModel.h"
#include "match3/damage/DamageChain.h"
#include "match3/fireflies/FireFlyManager.h"
#include "match3/modes/GameModeBase.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {

constexpr int LAST_RING = 11;  // reaches from corner to corner of the window

using enum DropMix::Effect;
using Types = std::array<ObjectType, 2>;

constexpr Types PLAIN{ObjectType::DEFAULT, ObjectType::CONTAINER};
constexpr Types STRIPES{ObjectType::HORIZONTAL, ObjectType::VERTICAL};
constexpr Types BOMB{ObjectType::BOMB};
constexpr Types FLY{ObjectType::FLY};
constexpr Types PAINT{ObjectType::PAINT};
constexpr Types COLOR_BOMB{ObjectType::COLOR_BOMB};

// Turns the colour that the master is after into specials that go off one after another.
constexpr DropMix turning(std::string_view name, Types master, Types slave, int weight,
                          DamageMapKind damageMap, ObjectType into) {
  DropMix mix{name, master, slave, weight, TRANSFORM, damageMap};
  mix.transformType = into;
  mix.timed = true;
  return mix;
}

constexpr DropMix launching(std::string_view name, Types slave, int weight, int fireFlies) {
  DropMix mix{name, FLY, slave, weight, FIREFLY, DamageMapKind::TAKE_OFF};
  mix.fireFlies = fireFlies;
  return mix;
}

constexpr std::array<DropMix, 17> makeTable() {
  using Kind = DamageMapKind;
  constexpr Kind WITH_PAINT = Kind::TRANSFORM_AND_PAINT, WITH_COLOR_BOMB = Kind::TRANSFORM;
  std::array<DropMix, 17> table{{
      {"DOUBLE_PAINT", PAINT, PAINT, 2200, TRANSFORM, Kind::FULL_PAINT},
      {"PAINT_PLUS_COLOR_BOMB", PAINT, COLOR_BOMB, 2100, DESTROY, Kind::DOUBLE_FULL},
      {"DOUBLE_COLOR_BOMB", COLOR_BOMB, COLOR_BOMB, 2000, DESTROY, Kind::FULL},
      turning("PAINT_PLUS_BOMB", PAINT, BOMB, 1600, WITH_PAINT, ObjectType::BOMB),
      turning("PAINT_PLUS_STRIPE", PAINT, STRIPES, 1500, WITH_PAINT, ObjectType::STRIPE),
      turning("PAINT_PLUS_FIREFLY", PAINT, FLY, 1400, WITH_PAINT, ObjectType::FLY),
      turning("BOMB_PLUS_COLOR_BOMB", COLOR_BOMB, BOMB, 1300, WITH_COLOR_BOMB, ObjectType::BOMB),
      turning("STRIPE_PLUS_COLOR_BOMB", COLOR_BOMB, STRIPES, 1200, WITH_COLOR_BOMB, ObjectType::STRIPE),
      turning("FIREFLY_PLUS_COLOR_BOMB", COLOR_BOMB, FLY, 1100, WITH_COLOR_BOMB, ObjectType::FLY),
      {"STRIPE_PLUS_BOMB", STRIPES, BOMB, 800, DESTROY, Kind::TRIPLE_STRIPE_CROSS},
      {"DOUBLE_BOMB", BOMB, BOMB, 700, DESTROY, Kind::ACTIVATE_BIG_BOMB},
      {"PAINT_ACTIVATE", PLAIN, PAINT, 500, TRANSFORM, Kind::PAINT},
      {"COLOR_BOMB_ACTIVATE", PLAIN, COLOR_BOMB, 400, DESTROY, Kind::COLOR},
      {"DOUBLE_STRIPE", STRIPES, STRIPES, 300, DESTROY, Kind::STRIPE_CROSS},
      launching("FIREFLY_PLUS_BOMB", BOMB, 300, 1),
      launching("FIREFLY_PLUS_STRIPE", STRIPES, 300, 1),
      launching("DOUBLE_FIREFLY", FLY, 250, 3),
  }};
  const auto at = [&table](MixType mix) -> DropMix& { return table[static_cast<std::size_t>(mix)]; };
  at(MixType::PAINT_PLUS_COLOR_BOMB).waveDamage = at(MixType::DOUBLE_COLOR_BOMB).waveDamage = true;
  at(MixType::PAINT_PLUS_COLOR_BOMB).doubleDamage = true;
  at(MixType::DOUBLE_BOMB).nextType = ObjectType::CHARGED_BIG_BOMB;
  at(MixType::PAINT_ACTIVATE).removeSlave = at(MixType::COLOR_BOMB_ACTIVATE).removeSlave = false;
  return table;
}

bool isIn(const Types& types, ObjectType type) {
  return types[0] == type || types[1] == type;
}

// The drop that leads the mix comes first; among equals it is the one that the player moved.
TriggerDrops sortTriggers(TriggerDrops drops) {
  for (const ObjectType leader : {ObjectType::PAINT, ObjectType::COLOR_BOMB, ObjectType::FLY}) {
    if (drops.master->type == leader) break;
    if (drops.slave->type == leader) return {drops.slave, drops.master};
  }
  return drops;
}

// Calls with each pair of neighbours in the window that mixes, until a call answers true. Every mix has a
// special drop, so the walk keeps to those and to the cells left of them and above.
template <class Function>
bool someMix(const FieldModel& field, Function function) {
  const WindowMask specials = field.windowMask(field.specials());
  bool found = false;
  forEachBit(specials | specials >> 1 | specials >> WINDOW_SIZE, [&](int bit) {
    const FieldCoord from = field.fromWindow(bit);
    for (const FieldCoord to : {FieldCoord{from.x + 1, from.y}, FieldCoord{from.x, from.y + 1}}) {
      if (found || !field.activeBoardArea.isCoordinateActive(to.x, to.y) || !field.canSwap(from, to))
        continue;
      const MixType mix =
          MixMaker::getMix(field.getItem(from.x, from.y)->type, field.getItem(to.x, to.y)->type);
      found = mix != MixType::NONE && function(mix, from, to);
    }
  });
  return found;
}

}  // namespace

constexpr std::array<DropMix, 17> DROP_MIXES = makeTable();

MixType MixMaker::getMix(ObjectType first, ObjectType second) {
  if (!ravelo::traits(first).activated && !ravelo::traits(second).activated) return MixType::NONE;
  const auto mix = std::find_if(DROP_MIXES.begin(), DROP_MIXES.end(), [&](const DropMix& row) {
    return (isIn(row.firstTypes, first) && isIn(row.secondTypes, second)) ||
           (isIn(row.firstTypes, second) && isIn(row.secondTypes, first));
  });
  return static_cast<MixType>(mix - DROP_MIXES.begin());  // the row past the last stands for none
}

bool MixMaker::hasMix(const FieldModel& field) {
  return someMix(field, [](MixType, FieldCoord, FieldCoord) { return true; });
}

std::vector<DropsBaseData> MixMaker::getAllMixes(const FieldModel& field) {
  std::vector<DropsBaseData> mixes;
  someMix(field, [&](MixType mix, FieldCoord from, FieldCoord to) {
    DropsBaseData& move = mixes.emplace_back();
    move.moveFrom = from;
    move.moveTo = to;
    move.mix = mix;
    move.weight = ravelo::traits(mix).weight;
    move.cells.add(field.getCell(from)->index);
    move.cells.add(field.getCell(to)->index);
    move.items = move.cells;
    return false;
  });
  std::stable_sort(mixes.begin(), mixes.end(),
                   [](const DropsBaseData& one, const DropsBaseData& other) { return one.mix < other.mix; });
  return mixes;
}

void MixMaker::makeMix(TriggerDrops drops) {
  const auto [master, slave] = sortTriggers(drops);
  DamageChain& damage = _level.damage();
  damage.cause = {.master = master, .slaver = slave};
  const MixType type = getMix(master->type, slave->type);
  if (type == MixType::NONE) return;
  const DropMix& mix = ravelo::traits(type);

  const StepRef step = _level.steps().makeStep();
  takeAway(*master, mix.nextType, *step);
  if (mix.removeSlave) takeAway(*slave, ObjectType::NONE, *step);
  const DamageMapData data{.center = master->coord(),
                           .masterColor = master->color,
                           .slaveType = slave->type,
                           .slaveColor = slave->color};
  _map.create(mix.damageMap, data, _level.field(), damage.damagePull);
  ActionLists& record = ActionDataFactories::makeMix(*master, *slave, _map, type, *step);
  damage.addStep(step);

  if (mix.effect == TRANSFORM)
    transformTargets(mix, *step, record);
  else if (mix.effect == FIREFLY)
    launchFireFlies(mix, *master, *slave);
  else if (mix.waveDamage)
    destroyInRings(mix, *master);
  else
    damage.massDestroyTargets(_map.targets, mix.doubleDamage, master);
}

void MixMaker::takeAway(ItemModel& drop, ObjectType nextType, ActionStep& step) {
  _level.gameMode().collectModel(nullptr, drop, step);
  if (nextType != ObjectType::NONE)
    _level.field().transformDrop(drop, nextType);
  else
    _level.field().removeDrop(*_level.field().getCell(drop.coord()));
}

void MixMaker::transformTargets(const DropMix& mix, ActionStep& step, ActionLists& record) {
  record.targets.clear();
  int delay = 0;
  for (BaseModel* target : _map.targets) {
    auto& drop = static_cast<ItemModel&>(*target);
    const ObjectType type = drop.traits().simple
                                ? ItemType::getRandType(mix.transformType, _level.matcherRandom())
                                : ObjectType::NONE;
    _level.gameMode().transformModel(drop, type, _map.masterColor, step);
    if (mix.timed) ++delay;
    const ItemModel& made = _level.field().transformDrop(drop, type, _map.masterColor, delay);
    record.targets.push_back(made.getFieldObjectData());
  }
}

void MixMaker::launchFireFlies(const DropMix& mix, const ItemModel& master, const ItemModel& slave) {
  const bool dust = _level.field().hasDustAtCoord(master.coord());
  for (int i = 0; i < mix.fireFlies; ++i)
    _level.fireFlyManager().takeOff(master.coord(), slave.traits().rootType, slave.color, dust);
}

// Each ring is a step of its own. What lies in the master's own cell belongs to none.
void MixMaker::destroyInRings(const DropMix& mix, ItemModel& master) {
  std::vector<BaseModel*> ring;
  for (int radius = 1; radius <= LAST_RING; ++radius) {
    ring.clear();
    for (const FieldCoord cell : _level.field().getCellsCoordByRadius(master.x, master.y, radius))
      std::copy_if(_map.targets.begin(), _map.targets.end(), std::back_inserter(ring),
                   [cell](const BaseModel* target) { return cell.isAt(target->x, target->y); });
    _level.damage().massDestroyTargets(ring, mix.doubleDamage, &master);
  }
}

}  // namespace ravelo
