#include "match3/fireflies/FireFlyManager.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>

#include "match3/actions/ActionDataFactories.h"
#include "match3/board/FieldModel.h"
#include "match3/fireflies/FireFlyTargetCalculator.h"
#include "match3/modes/GameModeBase.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

// One flight: two steps for each cell of the longer way.

void FireFlyData::flyTo(FieldCoord target) {
  fromX = x;
  fromY = y;
  toX = target.x;
  toY = target.y;
  step = initialCount = 2 * std::max(std::abs(fromX - toX), std::abs(fromY - toY));
}

void FireFlyData::nextStep() {
  --step;
  x = positionBetween(fromX, toX);
  y = positionBetween(fromY, toY);
}

// Rounded to the nearest cell, halves toward the larger number, in whole numbers: the same everywhere.
int FireFlyData::positionBetween(int from, int to) const {
  if (initialCount == 0) return to;
  return (2 * (to * initialCount + (from - to) * step) + initialCount) / (2 * initialCount);
}

// The fleet.

void FireFlyManager::takeOff(FieldCoord from, ObjectType type, ItemColor color, bool dust) {
  FireFlyData& fly = _takeOff.emplace_back();
  fly.id = ++_lastId;
  fly.type = type;
  fly.color = color;
  fly.dust = dust;
  fly.x = fly.fromX = from.x;
  fly.y = fly.fromY = from.y;
}

void FireFlyManager::addSprayer(std::vector<FieldCoord> cells) {
  if (!cells.empty()) _sprayers.push_back(std::move(cells));
}

void FireFlyManager::clear() {
  for (auto* fleet : {&_takeOff, &_flying, &_diving})
    fleet->clear();
}

void FireFlyManager::trackMarkedTargets() {
  for (FireFlyData& fly : _flying)
    if (fly.markedItem && !fly.markedItem->coord().isAt(fly.toX, fly.toY)) fly.flyTo(fly.markedItem->coord());
}

void FireFlyManager::moveToDive() {
  const auto hasArrived = [](const FireFlyData& fly) { return fly.step <= 0; };
  std::copy_if(_flying.begin(), _flying.end(), std::back_inserter(_diving), hasArrived);
  std::erase_if(_flying, hasArrived);
}

std::optional<FireFlyData> FireFlyManager::getNextDiver() {
  if (_diving.empty()) return std::nullopt;
  const FireFlyData diver = _diving.front();
  _diving.erase(_diving.begin());
  return diver;
}

void FireFlyManager::tick(ActionStep& step) {
  launchFromSprayers();
  if (!_takeOff.empty()) findTargets();
  for (FireFlyData& fly : _flying) {
    ActionDataFactories::makeFireFlyMove(fly, step);
    fly.nextStep();
  }
}

void FireFlyManager::launchFromSprayers() {
  for (std::vector<FieldCoord>& cells : _sprayers) {
    takeOff(cells.front(), ObjectType::DEFAULT, ItemColor::FERN, false);
    cells.erase(cells.begin());
  }
  std::erase_if(_sprayers, [](const auto& cells) { return cells.empty(); });
}

// No two fire-flies share a target, and none flies to where another starts. Once one finds nothing, the
// later ones would not either: they vanish.
void FireFlyManager::findTargets() {
  const FieldModel& field = _level.field();
  CellSet taken(static_cast<int>(field.cells().size()));
  for (const auto* fleet : {&_diving, &_flying})
    for (const FireFlyData& fly : *fleet)
      taken.add(field.getCell(fly.toX, fly.toY)->index);
  for (const FireFlyData& fly : _takeOff)
    taken.add(field.getCell(fly.x, fly.y)->index);

  for (FireFlyData& fly : _takeOff) {
    const CellModel* target = _level.fireFly().calculateTargetForFireFly({fly.x, fly.y}, taken);
    if (!target) break;
    taken.add(target->index);
    fly.flyTo(target->getCoordinate());
    if (target->item && _level.gameMode().isTarget(*target->item)) fly.markedItem = target->item;
    _flying.push_back(fly);
  }
  _takeOff.clear();
}

}  // namespace ravelo
