/*
 * Runs two kinds of level that share potions and mist: one collects the potions, the other brings
 * bubbles out. PotionBehavior listens to the level, where swaps count down to the next potion, a
 * removed potion floods a row, and a removed item may bring a new potion until everything is
 * flooded. The modes advance their counts on collect events and score moves and fire-fly targets.
 * For bubbles, prepareFireFlyTargets() has to fill the sets that weighFireFlyTarget() reads.
 */
#include "match3/modes/PotionGameMode.h"

#include <algorithm>
#include <utility>

#include "match3/actions/ActionDataFactories.h"
#include "match3/board/FieldModel.h"
#include "match3/board/Grapher.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/level/GameFieldData.h"
#include "match3/level/LevelConfig.h"
#include "match3/matching/DropsComboData.h"
#include "match3/spawn/OutScreenSpawnCoordFinder.h"
#include "match3/spawn/SpawnPointManager.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {

constexpr int HINT_POTION = 200, HINT_BUBBLE_AHEAD = 200, HINT_FREES_WAY = 300, HINT_ITEM_ON_WAY = 200;
constexpr int FIRE_FLY_POTION = 100, FIRE_FLY_BLOCKER_IN_FRONT = 90, FIRE_FLY_BLOCKER = 80,
              FIRE_FLY_ITEM_IN_FRONT = 70;

bool isPotion(const BaseModel& model) {
  return model.traits().rootType == ObjectType::CONTAINER;
}
bool holds(const CellModel& cell, ObjectType type) {
  return cell.item && cell.item->type == type;
}
bool isBubbleBehind(const CellModel& cell, const CellModel& other) {
  return holds(cell, ObjectType::BUBBLE) && cell.getTileInFront() == &other;
}
bool isObstructed(const CellModel& cell) {
  return cell.blocked || cell.antimove;
}

// The rows of the tile map that hold mist, from the top, or those that the author made by hand.
std::vector<MistFillRow> mistRowsOf(const Match3Logic& level) {
  // Rows without a flooded tile get no entry. This matters beyond the mist, because the potion
  // goal is the number of entries.
  const LevelVariantsConfig::Potion& potion = level.config().levelVariant.potion;
  if (!potion.autoFill) return potion.manualFillRows;
  const GameFieldData& data = level.gdata();
  std::vector<MistFillRow> rows;
  for (int y = 0; y < data.sizeY; ++y) {
    MistFillRow row;
    for (int x = 0; x < data.sizeX; ++x)
      if (data.tile(x, y).flooded) row.coordinates.push_back({x, y});
    if (!row.coordinates.empty()) rows.push_back(std::move(row));
  }
  return rows;
}

// The cells that a bubble will pass, up to the edge of the window. Mist may send it round in a circle.
template <class Function>
void forEachCellInFront(const FieldModel& field, const ItemModel& bubble, Function function) {
  const CellModel* cell = field.getCell(bubble.coord())->getTileInFront();
  // The fixed number of steps ends a walk that runs in a circle. Such a walk may pass the same
  // cell several times, so the function has to bear repeats. The step to the next cell needs no
  // null check, because the body has already returned on null.
  for (int i = 0; i < WINDOW_SIZE; ++i, cell = cell->getTileInFront()) {
    if (!cell || cell->closed || !field.activeBoardArea.isCoordinateActive(cell->x, cell->y)) return;
    function(*cell);
  }
}

}  // namespace

// When and where potions come.

PotionBehavior::PotionBehavior(Match3Logic& level, FloodManager& flood)
    : _level(level),
      _flood(flood),
      _spawnAfterNumSwitches(level.config().levelVariant.potion.spawnPotionAfterNumSwitches),
      _minOnScreen(level.config().levelVariant.potion.minNumPotionOnScreen),
      _maxOnScreen(level.config().levelVariant.potion.maxNumPotionOnScreen),
      _countdown(_spawnAfterNumSwitches) {}

// With 2 configured swaps, the first two bring the countdown to 1 and 0, and the third sets the
// flag and leaves -1. The countdown starts again only when an item is removed. Each swap also
// resets how many potions have been brought since the last one.
void PotionBehavior::onSuccessfulSwitch(ItemModel&, ItemModel&, ActionStep&) {
  _spawned = 0;
  if (_flood.isFloodAllCell()) return;
  if (_countdown == 0) _isTimeToSpawn = true;
  --_countdown;
}

void PotionBehavior::onItemRemoved(ItemModel& item, ActionStep& step) {
  // Flooding comes first, so that the potion that fills the last row stops the supply before the
  // calls below could bring another.
  if (isPotion(item)) {
    _flood.floodRow(step);
    if (_flood.isFloodAllCell()) stop();
  }
  // Reading the flag clears it, so only the first item removed after it was set may fill up to the
  // maximum. The minimum is checked for each removed item.
  if (std::exchange(_isTimeToSpawn, false)) {
    _countdown = _spawnAfterNumSwitches;
    bringPotion(_maxOnScreen, item, step);
  }
  bringPotion(_minOnScreen, item, step);
}

void PotionBehavior::bringPotion(int limit, const ItemModel& removed, ActionStep& step) {
  // Potions already brought since the last swap lower the limit. With a limit of 3 and one
  // brought, another comes only while fewer than 2 are on the board or requested.
  const int wanted = limit - _spawned;
  if (wanted <= 0 || potionsOnScreen() >= wanted) return;
  ++_spawned;
  SpawnPointManager& spawnPoints = _level.spawnPointManager();
  FieldModel& field = _level.field();
  // The preferred place is a cell outside the screen that leads to the removed item, where a
  // potion replaces the item. Without such a cell, or with the option off, a spawn point is asked
  // for one.
  CellModel* cell = _level.config().levelVariant.potion.replaceOutsideScreen
                        ? findSpawnCellOutsideScreenLeadingTo(field, *field.getCell(removed.coord()))
                        : nullptr;
  if (cell)
    spawnPoints.replaceItemAtCoordWithNewItemType(*cell, ObjectType::CONTAINER, step);
  else
    spawnPoints.requestItemOnTop({.type = ObjectType::CONTAINER});
}

// Those that a spawn point still owes count as well.
int PotionBehavior::potionsOnScreen() const {
  return _level.spawnPointManager().getNumberOfItemRequestsOfType(ObjectType::CONTAINER) +
         static_cast<int>(_level.field().getActiveItems(ObjectType::CONTAINER).size());
}

// Limits of 0 make bringPotion() return at once from now on. Ammunition and open requests are
// cleared as well, because the spawn points could otherwise still deliver potions.
void PotionBehavior::stop() {
  _level.spawnPointManager().deactivateAmmunitionOfType(ObjectType::CONTAINER);
  _level.spawnPointManager().removeRequestedSpawnsOfType(ObjectType::CONTAINER);
  _isTimeToSpawn = false;
  _spawnAfterNumSwitches = _countdown = -1;
  _minOnScreen = _maxOnScreen = 0;
}

// What both modes share.

PotionGameMode::PotionGameMode(Match3Logic& level)
    : GameModeBase(level), _flood(level.field(), mistRowsOf(level)), _behavior(level, _flood) {
  level.communicator().addListener(_behavior);
}

int PotionGameMode::weighPotions(const DropsBaseData& move) const {
  int weight = 0;
  for (const int cell : move.items)
    if (holds(_level.field().cellAt(cell), ObjectType::CONTAINER)) weight += HINT_POTION;
  return weight;
}

// Potions.

CollectPotionGameMode::CollectPotionGameMode(Match3Logic& level)
    : PotionGameMode(level), _preInstalled(_variant.potion.maxNumPotionOnScreen == 0) {
  _targetsRootType = {ObjectType::CONTAINER};
  level.events().addEventListener<&CollectPotionGameMode::onCollectPotion>(
      Match3EventType::COLLECT_POTION, *this, Match3EventDispatcher::MODE_PRIORITY);
}

// Each removed potion floods one row, so the goal is as many potions as there are rows of mist.
int CollectPotionGameMode::targetCount() const {
  return static_cast<int>(_flood.mistFillRows().size());
}

// Those that the goal no longer needs just break, also while the last one is still on its way to the panel.
void CollectPotionGameMode::collectModel(const DamageMap*, BaseModel& model, ActionStep& step) {
  if (!isPotion(model)) return;
  // Asked before _inFlyCount goes up, so that this potion is not taken for one already on its way.
  const bool counts = !collected();
  if (counts) ++_inFlyCount;
  ActionDataFactories::makeCollect(counts ? DropActionType::COLLECT_POTION : DropActionType::BREAK_POTION,
                                   model, step);
}

// A potion that turns into another type is collected like a destroyed one, while NONE or its own
// type changes nothing. The null map does no harm, because collectModel() of this class does not
// read it.
void CollectPotionGameMode::transformModel(ItemModel& model, ObjectType toType, ItemColor, ActionStep& step) {
  if (toType != ObjectType::NONE && toType != model.type) collectModel(nullptr, model, step);
}

void CollectPotionGameMode::onCollectPotion(const Match3Event&) {
  // A potion passes from the flying count to the collected one, so both change together. Events
  // beyond the goal leave both alone.
  if (_currentCount < targetCount()) {
    ++_currentCount;
    --_inFlyCount;
  }
  _level.events().dispatchEventWith(Match3EventType::UPDATE_TARGETS);
}

// With a maximum of 0 on screen, the base class counts the points. Otherwise potions still to come
// are not on the board yet, so the remaining goal is used instead.
int CollectPotionGameMode::calcTargetPoints() const {
  return _preInstalled ? GameModeBase::calcTargetPoints() : remainCount();
}

bool CollectPotionGameMode::isTarget(const BaseModel& model) const {
  return isPotion(model) && !collected();
}

int CollectPotionGameMode::weighMove(const DropsBaseData& move) const {
  return weighPotions(move) + weighObstacles(move);
}

int CollectPotionGameMode::weighFireFlyTarget(const CellModel& cell) const {
  if (holds(cell, ObjectType::CONTAINER)) return FIRE_FLY_POTION;
  return hasRandomBlocker(cell) ? FIRE_FLY_BLOCKER : 0;
}

// Bubbles.

SaveFriendsGameMode::SaveFriendsGameMode(Match3Logic& level) : PotionGameMode(level) {
  // The goal comes from the configured tile map and not from the field, so it stays the same when
  // bubbles leave the board.
  for (const auto& row : level.config().tileMap)
    for (const std::vector<int>& codes : row)
      _targetCount +=
          static_cast<int>(std::count(codes.begin(), codes.end(), traits(ObjectType::BUBBLE).code));
  level.events().addEventListener<&SaveFriendsGameMode::onCollectBubble>(
      Match3EventType::COLLECT_BUBBLE, *this, Match3EventDispatcher::MODE_PRIORITY);
}

void SaveFriendsGameMode::collectModel(const DamageMap*, BaseModel& model, ActionStep& step) {
  if (isPotion(model))
    ActionDataFactories::makeCollect(DropActionType::BREAK_POTION, model, step);
  else if (model.type == ObjectType::BUBBLE)
    ActionDataFactories::makeCollect(DropActionType::COLLECT_BUBBLE, model, step);
}

void SaveFriendsGameMode::onCollectBubble(const Match3Event&) {
  if (_currentCount < _targetCount) ++_currentCount;
  _level.events().dispatchEventWith(Match3EventType::UPDATE_TARGETS);
}

// What lies between each bubble and its nearest save line. Bubbles without a way count only as bubbles.
int SaveFriendsGameMode::calcTargetPoints() const {
  const FieldModel& field = _level.field();
  Grapher graph(field);
  int points = 0;
  field.specials().forEach([&](int index) {
    const CellModel& cell = field.cellAt(index);
    if (!holds(cell, ObjectType::BUBBLE)) return;
    graph.search(cell.getCoordinate());
    int cheapest = 0;
    // A cost of 0 or less is passed over as no way, which lets 0 in cheapest mean that none has
    // been found yet. Costs of 0, 7 and 4 to three exits add 4 points.
    for (const FieldCoord& out : _level.gdata().bubbleOutPoints)
      if (const int cost = graph.getPathCost(out); cost > 0 && (cheapest == 0 || cost < cheapest))
        cheapest = cost;
    points += cheapest;
  });
  // Keeps the result at one point or more for each bubble still missing, even if no way was found.
  return std::max(points, remainCount());
}

bool SaveFriendsGameMode::isTarget(const BaseModel& model) const {
  return model.type == ObjectType::BUBBLE || isPotion(model);
}

int SaveFriendsGameMode::weighMove(const DropsBaseData& move) const {
  const CellModel &from = *_level.field().getCell(move.moveFrom), &to = *_level.field().getCell(move.moveTo);
  int weight = weighPotions(move) + weighWaysOfBubbles(move) + weighObstacles(move);
  // Either end of the swap may hold the bubble. If the other end is the tile in front of it, the
  // swap itself carries the bubble one cell on.
  if (isBubbleBehind(from, to)) weight += HINT_BUBBLE_AHEAD;
  if (isBubbleBehind(to, from)) weight += HINT_BUBBLE_AHEAD;
  return weight;
}

// First gathers the cells ahead of the bubbles, then scores the match against them. A matched cell
// beside an obstructed cell of a way gives 300 and one with an item on a way 200, so a cell that
// is both gives 500. A cell on the ways of two bubbles still counts once, because the sets hold it
// once.
int SaveFriendsGameMode::weighWaysOfBubbles(const DropsBaseData& move) const {
  FieldModel& field = _level.field();
  const int cells = static_cast<int>(field.cells().size());
  CellSet besideObstacles(cells), itemsOnWay(cells);
  for (const ItemModel* bubble : field.getActiveItems(ObjectType::BUBBLE))
    forEachCellInFront(field, *bubble, [&](const CellModel& cell) {
      if (cell.item) itemsOnWay.add(cell.index);
      if (!isObstructed(cell)) return;
      for (const Direction side : {Direction::LEFT, Direction::RIGHT, Direction::UP, Direction::DOWN})
        if (const CellModel* beside = field.getCell(cell.x + dx(side), cell.y + dy(side)))
          besideObstacles.add(beside->index);
    });

  int weight = 0;
  for (const int cell : move.cells) {
    if (besideObstacles.has(cell)) weight += HINT_FREES_WAY;
    if (itemsOnWay.has(cell)) weight += HINT_ITEM_ON_WAY;
  }
  return weight;
}

// Of each bubble's way only the first obstacle and the first drop attract fire-flies.
void SaveFriendsGameMode::prepareFireFlyTargets(FieldCoord) {
  FieldModel& field = _level.field();
  // Both sets are built anew, so that nothing remains from an earlier state of the board.
  _blockersInFront = _itemsInFront = CellSet(static_cast<int>(field.cells().size()));
  for (const ItemModel* bubble : field.getActiveItems(ObjectType::BUBBLE)) {
    bool seesBlocker = false, seesItem = false;
    forEachCellInFront(field, *bubble, [&](const CellModel& cell) {
      // std::exchange() returns the old flag, so only the first fitting cell of each walk is
      // added. It stands last in the condition, because cells that do not fit must leave the flag
      // unset.
      if (isObstructed(cell) && !std::exchange(seesBlocker, true)) _blockersInFront.add(cell.index);
      if (cell.item && cell.item->type != ObjectType::BUBBLE && !std::exchange(seesItem, true))
        _itemsInFront.add(cell.index);
    });
  }
}

// The checks run from the highest weight to the lowest, so a cell that fits several gets the best
// one. A cell with an ordinary drop and a random blocker gets 80 and not 70, even as the first
// item ahead of a bubble, unless it is also the first obstacle there, which gives 90.
int SaveFriendsGameMode::weighFireFlyTarget(const CellModel& cell) const {
  if (holds(cell, ObjectType::CONTAINER)) return FIRE_FLY_POTION;
  if (_blockersInFront.has(cell.index)) return FIRE_FLY_BLOCKER_IN_FRONT;
  if (hasRandomBlocker(cell)) return FIRE_FLY_BLOCKER;
  return _itemsInFront.has(cell.index) ? FIRE_FLY_ITEM_IN_FRONT : 0;
}

}  // namespace ravelo
