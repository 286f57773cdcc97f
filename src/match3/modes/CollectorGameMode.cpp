#include "match3/modes/CollectorGameMode.h"

#include <algorithm>

#include "match3/actions/ActionDataFactories.h"
#include "match3/board/FieldModel.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/level/LevelConfig.h"
#include "match3/matching/DropsComboData.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {
constexpr int HINT_COLOR = 100, HINT_TYPE = 300;
constexpr int FIRE_FLY_TYPE = 100, FIRE_FLY_COLOR = 95, FIRE_FLY_BLOCKER = 80;

bool isColor(const CollectorTargetProgress& target, ItemColor color) {
  return color != ItemColor::NONE && target.color == color;
}
bool isType(const CollectorTargetProgress& target, ObjectType rootType) {
  return rootType != ObjectType::NONE && target.type == rootType;
}
}  // namespace

std::string_view CollectorTargetProgress::name() const {
  return color != ItemColor::NONE ? nameOf(color) : nameOf(type);
}

CollectorGameMode::CollectorGameMode(Match3Logic& level) : GameModeBase(level) {
  for (const CollectorTarget& wanted : _variant.collectorTargets) {
    CollectorTargetProgress target{.color = colorByCode(wanted.code), .target = wanted.count};
    if (target.color == ItemColor::NONE) target.type = ItemType::getTypeByCode(wanted.code);
    if (!target.name().empty()) _currentTargets.push_back(target);
  }
  level.events().addEventListener<&CollectorGameMode::onCollectItem>(Match3EventType::COLLECT_ITEM, *this,
                                                                     Match3EventDispatcher::MODE_PRIORITY);
}

int CollectorGameMode::targetCount() const {
  int sum = 0;
  for (const CollectorTargetProgress& target : _currentTargets)
    sum += target.target;
  return sum;
}

int CollectorGameMode::currentCount() const {
  int sum = 0;
  for (const CollectorTargetProgress& target : _currentTargets)
    sum += target.current;
  return sum;
}

bool CollectorGameMode::isTarget(const BaseModel& model) const {
  const ObjectType type = model.traits().rootType;
  if (type == ObjectType::CHARGED_BOMB || type == ObjectType::CHARGED_BIG_BOMB) return false;
  return std::any_of(_currentTargets.begin(), _currentTargets.end(), [&](const auto& target) {
    return !target.isComplete() && (isColor(target, model.color) || isType(target, type));
  });
}

void CollectorGameMode::collectModel(const DamageMap*, BaseModel& model, ActionStep& step) {
  if (isTarget(model)) ActionDataFactories::makeCollectItem(model, step);
}

// A drop that becomes a special counts for its colour now, and again when the special is destroyed.
void CollectorGameMode::transformModel(ItemModel& model, ObjectType, ItemColor, ActionStep& step) {
  if (model.traits().nextType != ObjectType::NONE) return;
  const bool wanted = std::any_of(_currentTargets.begin(), _currentTargets.end(), [&](const auto& target) {
    return !target.isComplete() && isColor(target, model.color);
  });
  if (wanted) ActionDataFactories::makeCollectItem(model, step);
}

void CollectorGameMode::onCollectItem(const Match3Event& event) {
  const CollectedObject* collected = event.get<CollectedObject>();
  if (!collected) return;
  for (CollectorTargetProgress& target : _currentTargets)
    if (!target.isComplete() && (isColor(target, collected->color) || isType(target, collected->type)))
      ++target.current;
  _level.events().dispatchEventWith(Match3EventType::UPDATE_TARGETS, CollectedObject(*collected));
}

int CollectorGameMode::weighMove(const DropsBaseData& move) const {
  int weight = weighObstacles(move);
  for (const int cell : move.items) {
    const ItemModel* item = _level.field().cellAt(cell).item;
    if (!item) continue;
    for (const CollectorTargetProgress& target : _currentTargets) {
      if (target.isComplete()) continue;
      if (isColor(target, item->color)) weight += HINT_COLOR;
      if (isType(target, item->traits().rootType)) weight += HINT_TYPE;
    }
  }
  return weight;
}

int CollectorGameMode::weighFireFlyTarget(const CellModel& cell) const {
  if (cell.item)
    for (const CollectorTargetProgress& target : _currentTargets) {
      if (target.isComplete()) continue;
      if (isType(target, cell.item->traits().rootType)) return FIRE_FLY_TYPE;
      if (isColor(target, cell.item->color)) return FIRE_FLY_COLOR;
    }
  return hasRandomBlocker(cell) ? FIRE_FLY_BLOCKER : 0;
}

}  // namespace ravelo
