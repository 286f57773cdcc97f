#include "match3/modes/BattleGameMode.h"

#include <algorithm>

#include "match3/actions/ActionDataFactories.h"
#include "match3/board/FieldModel.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/level/LevelConfig.h"
#include "match3/matching/DropsComboData.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {

constexpr int HINT_LEADER = 200, HINT_OTHER = 100;
constexpr int FIRE_FLY_COLOR = 100, FIRE_FLY_BLOCKER = 80;

std::vector<ItemColor> colorsOf(const std::array<int, 2>& codes) {
  std::vector<ItemColor> colors;
  for (const int code : codes)
    if (const ItemColor color = colorByCode(code); color != ItemColor::NONE) colors.push_back(color);
  return colors;
}

}  // namespace

int BattleGameMode::Team::timesWanted(ItemColor color) const {
  return static_cast<int>(std::count(colors.begin(), colors.end(), color));
}

BattleGameMode::BattleGameMode(Match3Logic& level) : GameModeBase(level) {
  _left.colors = colorsOf(_variant.leftTargets);
  _right.colors = colorsOf(_variant.rightTargets);
  level.events().addEventListener<&BattleGameMode::onCollectItem>(Match3EventType::COLLECT_ITEM, *this,
                                                                  Match3EventDispatcher::MODE_PRIORITY);
}

int BattleGameMode::targetCount() const {
  return _variant.targetCount;
}

int BattleGameMode::currentCount() const {
  return std::max(_left.count, _right.count);
}

// A bomb counts once, with its second blast.
bool BattleGameMode::isTarget(const BaseModel& model) const {
  if (model.traits().nextType != ObjectType::NONE || isWin()) return false;
  return _left.timesWanted(model.color) > 0 || _right.timesWanted(model.color) > 0;
}

void BattleGameMode::collectModel(const DamageMap*, BaseModel& model, ActionStep& step) {
  if (isTarget(model)) ActionDataFactories::makeCollectItem(model, step);
}

void BattleGameMode::transformModel(ItemModel& model, ObjectType, ItemColor, ActionStep& step) {
  collectModel(nullptr, model, step);
}

void BattleGameMode::onCollectItem(const Match3Event& event) {
  const CollectedObject* collected = event.get<CollectedObject>();
  if (!collected || _winner != Side::NONE) return;
  collectFor(_left, collected->color);
  collectFor(_right, collected->color);
  _level.events().dispatchEventWith(Match3EventType::UPDATE_TARGETS, CollectedObject(*collected));
}

void BattleGameMode::collectFor(Team& team, ItemColor color) {
  if (team.count >= targetCount()) return;
  team.count = std::min(team.count + team.timesWanted(color), targetCount());
  if (team.count == targetCount() && _winner == Side::NONE) _winner = team.side;
}

// Hints help whoever leads; the right side, when nobody does.
int BattleGameMode::weighMove(const DropsBaseData& move) const {
  const bool leftLeads = _left.count > _right.count;
  const Team &leader = leftLeads ? _left : _right, &other = leftLeads ? _right : _left;
  int weight = weighObstacles(move);
  for (const int index : move.items)
    if (const ItemModel* item = _level.field().cellAt(index).item)
      weight += HINT_LEADER * leader.timesWanted(item->color) + HINT_OTHER * other.timesWanted(item->color);
  return weight;
}

int BattleGameMode::weighFireFlyTarget(const CellModel& cell) const {
  if (cell.item && (_left.timesWanted(cell.item->color) > 0 || _right.timesWanted(cell.item->color) > 0))
    return FIRE_FLY_COLOR;
  return hasRandomBlocker(cell) ? FIRE_FLY_BLOCKER : 0;
}

}  // namespace ravelo
