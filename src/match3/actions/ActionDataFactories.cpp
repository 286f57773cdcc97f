#include "match3/actions/ActionDataFactories.h"

#include "match3/board/FieldModel.h"
#include "match3/damage/DamageMap.h"
#include "match3/fireflies/FireFlyManager.h"
#include "match3/matching/DropsComboData.h"

namespace ravelo {

namespace {

using Key = DropActionType;

void setFrom(ActionData& record, int x, int y) {
  record.fromX = static_cast<std::int16_t>(x);
  record.fromY = static_cast<std::int16_t>(y);
}

void setTo(ActionData& record, int x, int y) {
  record.toX = static_cast<std::int16_t>(x);
  record.toY = static_cast<std::int16_t>(y);
}

bool isOutside(const FieldModel& field, int x, int y) {
  return !field.activeBoardArea.isCoordinateActive(x, y);
}

ActionData& addTransformed(Key key, const ItemModel& drop, ActionStep& step) {
  ActionData& record = step.add(key);
  setFrom(record, drop.x, drop.y);
  record.type = drop.type;
  record.color = drop.color;
  record.detonationDelay = drop.detonationDelay;
  return record;
}

ActionData& addBlocker(Key key, const BlockerModel& blocker, ActionStep& step) {
  ActionData& record = step.add(key);
  setTo(record, blocker.x, blocker.y);
  record.type = blocker.type;
  return record;
}

// Most hits reach nothing more, and their records need no list.
void setTargets(ActionData& record, const DamageMap& map, ActionStep& step) {
  if (map.targets.empty()) return;
  std::vector<FieldObjectData>& targets = step.listsOf(record).targets;
  for (const BaseModel* target : map.targets)
    targets.push_back(target->getFieldObjectData());
}

int activationScore(const DamageMap& map) {
  return map.type == DamageType::TRANSFORM ? 0 : ScoreCalculator::activate(map.targets);
}

ActionData& addHit(const DamageMap& map, const BaseModel& trigger, ActionStep& step) {
  ActionData& record = step.add(Key::DESTROY);
  setTargets(record, map, step);
  record.type = trigger.traits().rootType;
  record.color = trigger.color;
  setFrom(record, trigger.x, trigger.y);
  setTo(record, trigger.x, trigger.y);
  record.target = trigger.getFieldObjectData();
  record.masterColor = map.color;
  record.score = activationScore(map);
  return record;
}

ActionData& addFireFly(Key key, const FireFlyData& fly, ActionStep& step) {
  ActionData& record = step.add(key);
  record.type = fly.type;
  record.color = fly.color;
  record.id = fly.id;
  record.dust = fly.dust;
  setFrom(record, fly.fromX, fly.fromY);
  setTo(record, fly.toX, fly.toY);
  return record;
}

ActionData& addCollected(Key key, const BaseModel& model, ActionStep& step) {
  ActionData& record = step.add(key);
  record.target = model.getFieldObjectData();
  setFrom(record, model.x, model.y);
  record.type = model.type;
  record.color = model.color;
  record.score = model.traits().score;
  return record;
}

}  // namespace

namespace ActionDataFactories {

void makeSwap(FieldCoord from, FieldCoord to, ActionStep& step, BoosterType booster) {
  ActionData& record = step.add(Key::SWAP);
  record.booster = booster;
  setFrom(record, from.x, from.y);
  setTo(record, to.x, to.y);
}

void makeWrongSwap(FieldCoord from, FieldCoord to, ActionStep& step) {
  ActionData& record = step.add(Key::WRONG_SWAP);
  setFrom(record, from.x, from.y);
  setTo(record, to.x, to.y);
}

void makeMove(const CellModel& from, const CellModel& to, const FieldModel& field, Key key,
              ActionStep& step) {
  ActionData& record = step.add(key);
  setFrom(record, from.x, from.y);
  setTo(record, to.x, to.y);
  record.fromDirection = from.direction;
  record.toDirection = to.direction;
  record.forced = isOutside(field, from.x, from.y) && isOutside(field, to.x, to.y);
}

void makeJump(const CellModel& cell, const FieldModel& field, ActionStep& step) {
  ActionData& record = step.add(Key::JUMP);
  setFrom(record, cell.x, cell.y);
  setTo(record, cell.x, cell.y);
  record.fromDirection = record.toDirection = cell.direction;
  record.forced = isOutside(field, cell.x, cell.y);
}

void makeSpawn(const ItemModel& drop, const FieldModel& field, ActionStep& step) {
  ActionData& record = step.add(Key::SPAWN);
  setTo(record, drop.x, drop.y);
  record.toDirection = field.getCell(drop.x, drop.y)->direction;
  record.type = drop.type;
  record.color = drop.color;
  record.forced = isOutside(field, drop.x, drop.y);
}

void makeTransform(const ItemModel& drop, ActionStep& step, int score) {
  addTransformed(Key::TRANSFORM, drop, step).score = score;
}

void makeSilentTransform(const ItemModel& drop, ActionStep& step) {
  addTransformed(Key::SILENT_TRANSFORM, drop, step);
}

void makeShuffle(FieldCoord center, std::vector<FieldCoord> from, std::vector<FieldCoord> to,
                 ActionStep& step) {
  ActionData& record = step.add(Key::SHUFFLE);
  setFrom(record, center.x, center.y);
  setTo(record, center.x, center.y);
  ActionLists& lists = step.listsOf(record);
  lists.shuffleFrom = std::move(from);
  lists.shuffleTo = std::move(to);
}

void makeAddMoves(int movesToTake, ActionStep& step, int score) {
  ActionData& record = step.add(Key::ADD_MOVES);
  record.step = static_cast<std::int16_t>(movesToTake);
  record.score = score;
}

void makeAutoComplete(ActionStep& step) {
  step.add(Key::AUTOCOMPLETE);
}

void makeFlood(std::vector<CellData> cells, ActionStep& step) {
  step.listsOf(step.add(Key::FLOOD_ROW)).cellsData = std::move(cells);
}

void moveCamera(FieldCoord target, ActionStep& step) {
  setTo(step.add(Key::MOVE_CAMERA), target.x, target.y);
}

void makeCloudSpawn(const BlockerModel& cloud, ActionStep& step) {
  addBlocker(Key::SPAWN_CLOUD, cloud, step);
}

void makeCloudGrow(const BlockerModel& cloud, const FieldObjectData& before, ActionStep& step) {
  addBlocker(Key::GROW_CLOUD, cloud, step).target = before;
}

void makeVineSpawn(const BlockerModel& vine, ActionStep& step) {
  addBlocker(Key::SPAWN_VINE, vine, step);
}

void makeDustSpawn(const BlockerModel& dust, ActionStep& step) {
  addBlocker(Key::SPAWN_DUST, dust, step);
}

void makeSpawnInfection(FieldCoord cell, ActionStep& step) {
  setTo(step.add(Key::SPAWN_INFECTION), cell.x, cell.y);
}

void makeCombination(const DropsComboData& match, const FieldModel& field, ActionStep& step) {
  const bool plain = match.config->generate == ObjectType::NONE;
  ActionData& record = step.add(plain ? Key::SIMPLE_COMBINATION : Key::TRANSFORM_COMBINATION);
  record.cascade = static_cast<std::int16_t>(match.cascade);
  record.score = match.score * match.cascade;
  if (!plain) {
    record.type = match.config->generate;
    record.color = match.trigger->color;
    setTo(record, match.trigger->x, match.trigger->y);
  }
  ActionLists& lists = step.listsOf(record);
  for (const int index : match.cells) {
    const CellModel& cell = field.cellAt(index);
    lists.ptTargets.push_back(cell.getCoordinate());
    // Plain drops fly together; specials and locked drops do not.
    if (!cell.antimove && cell.item->traits().simple)
      lists.targets.push_back(cell.item->getFieldObjectData());
  }
}

void makeDamage(const DamageMap& map, const BaseModel& trigger, ActionStep& step, bool selfScore) {
  ActionData& record = addHit(map, trigger, step);
  record.nextType = trigger.traits().nextType;
  if (selfScore && trigger.lives <= 1) record.score += trigger.traits().score;
}

void makeDoubleDamage(const DamageMap& map, const BaseModel& trigger, ActionStep& step, bool selfScore) {
  ActionData& record = addHit(map, trigger, step);
  if (trigger.lives <= 1 || !trigger.traits().destroyFromDoubleDamage)
    record.nextType = trigger.traits().nextType;
  if (selfScore) record.score += trigger.traits().score;
}

void makeBoosterDamage(int x, int y, BoosterType type, const DamageMap& map, ActionStep& step) {
  ActionData& record = step.add(Key::BOOSTER_DESTROY);
  record.booster = type;
  setFrom(record, x, y);
  setTo(record, x, y);
  setTargets(record, map, step);
  record.score = ScoreCalculator::activate(map.targets);
}

ActionLists& makeMix(const ItemModel& master, const ItemModel& slave, const DamageMap& map, MixType mix,
                     ActionStep& step) {
  ActionData& record = step.add(Key::MIX);
  record.mix = mix;
  record.color = map.color;
  record.masterColor = map.masterColor;
  record.masterType = master.type;
  record.slaveType = slave.type;
  setTo(record, master.x, master.y);
  setFrom(record, slave.x, slave.y);
  record.score = map.type == DamageType::DOUBLE_DESTRUCTION ? ScoreCalculator::doubleDamage(map.targets)
                                                            : activationScore(map);
  ActionLists& lists = step.listsOf(record);
  setTargets(record, map, step);
  for (const BaseModel* target : map.targets)
    lists.ptTargets.push_back(target->coord());
  return lists;
}

void makeMassDestroy(const DamageMap& map, ActionStep& step) {
  ActionData& record = step.add(Key::MASS_DESTROY);
  setTargets(record, map, step);
  for (const FieldObjectData& target : record.targets())
    record.lists->ptTargets.push_back({target.x, target.y});
  record.score = ScoreCalculator::activate(map.targets);
}

void makeFireFlyMove(const FireFlyData& fly, ActionStep& step) {
  addFireFly(Key::FIRE_FLY_MOVE, fly, step).step = static_cast<std::int16_t>(fly.step);
}

void makeDive(const DamageMap& map, const FireFlyData& fly, ActionStep& step) {
  ActionData& record = addFireFly(Key::FIRE_FLY_DIVE, fly, step);
  setTargets(record, map, step);
  record.score = ScoreCalculator::activate(map.targets);
}

void makeCollectItem(const BaseModel& model, ActionStep& step) {
  ActionData& record = addCollected(Key::COLLECT_ITEM, model, step);
  record.type = model.traits().rootType;
  record.score = 0;
}

void makeCollect(Key key, const BaseModel& model, ActionStep& step) {
  addCollected(key, model, step);
}

void makeCollectHidden(const DamageMap& map, const BaseModel& model, ActionStep& step) {
  addCollected(Key::COLLECT_HIDDEN, model, step).score += activationScore(map);
}

void openBoxWithBugs(const DamageMap& map, const BaseModel& model, ActionStep& step) {
  addCollected(Key::OPEN_BOX_WITH_BUGS, model, step).score += ScoreCalculator::activate(map.targets);
}

}  // namespace ActionDataFactories

}  // namespace ravelo
