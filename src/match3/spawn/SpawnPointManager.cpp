/*
 * Fills the board before play and supplies it afterwards, one update for each step of physics. The
 * spawn points have to be set in the field before the first update, which shuffles and walks the
 * order list made there. An update may add a colour to a long end cascade, then wakes or puts to
 * sleep the points, and then lets each free, active one make a drop. Requests wait in a queue
 * until a point that can make their kind finds them due. Start drops are coloured one after
 * another, each checked against those already placed.
 */
#include "match3/spawn/SpawnPointManager.h"

#include <algorithm>
#include <array>
#include <numeric>

#include "match3/actions/ActionDataFactories.h"
#include "match3/board/FieldModel.h"
#include "match3/level/LevelConfig.h"
#include "match3/matching/DropsMatcher.h"
#include "match3/random/SeededRand.h"
#include "match3/spawn/WeightedColorGenerator.h"
#include "match3/turn/EndGameController.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {

constexpr int NUM_CASCADE_FOR_ADD_NEW_COLOR = 24;
constexpr int COLORS_THAT_HELP = 3;  // hardly any cascade takes as many
constexpr int MAX_COLOR_DRAWS = 100;
constexpr std::size_t COMPACT_GROUP_SIZE = 16;
constexpr int COMPACT_GROUP_PART = 8;  // cells of a group that get the group's colour

// Takes the cells of a compact group out of the list: those nearest to a corner of the board, in a sweep
// along its rows. A corner without enough of them gives them back.
class CompactGroupSweep {
 public:
  // The flags tell at a glance whether a cell is still in the list. Both have to change together,
  // as they do in add and giveBack.
  CompactGroupSweep(std::vector<StartDrop>& drops, int sizeX, int sizeY)
      : _drops(drops), _sizeX(sizeX), _sizeY(sizeY), _listed(static_cast<std::size_t>(sizeX * sizeY)) {
    for (const StartDrop& drop : drops)
      _listed[place(drop.x, drop.y)] = true;
  }

  std::vector<StartDrop> take(int cornerX, int cornerY) {
    const int stepX = cornerX ? -1 : 1, stepY = cornerY ? -1 : 1;
    _group.clear();
    // A corner given as the board's size lies one cell outside. The sweep adds nothing until it
    // has stepped in, which is why add checks the bounds again.
    int x = cornerX, y = cornerY;
    while (_group.size() < COMPACT_GROUP_SIZE) {
      for (int i = x; isInside(i, _sizeX); i -= stepX)
        add(i, y);
      for (int i = y; isInside(i, _sizeY); i -= stepY)
        add(x, i);
      if (isInside(x + stepX, _sizeX)) {
        x += stepX;
      } else if (isInside(y + stepY, _sizeY)) {
        // Only y moves on, while x stays at the far end, so each later row is swept in one go from
        // there. On a full board of 9 by 9, the corner 0, 0 takes the nine cells of row 0 and then
        // x = 8 down to 2 of row 1.
        y += stepY;
      } else if (_group.size() < COMPACT_GROUP_SIZE) {
        giveBack();
        return {};
      }
    }
    return _group;
  }

 private:
  static bool isInside(int i, int size) { return i >= 0 && i < size; }
  std::size_t place(int x, int y) const { return static_cast<std::size_t>(y * _sizeX + x); }

  void add(int x, int y) {
    if (!isInside(x, _sizeX) || !isInside(y, _sizeY) || _group.size() == COMPACT_GROUP_SIZE) return;
    if (!_listed[place(x, y)]) return;
    _listed[place(x, y)] = false;
    const auto drop = std::find_if(_drops.begin(), _drops.end(),
                                   [=](const StartDrop& entry) { return entry.x == x && entry.y == y; });
    _group.push_back(*drop);
    _drops.erase(drop);
  }

  void giveBack() {
    for (const StartDrop& drop : _group) {
      _listed[place(drop.x, drop.y)] = true;
      // These cells go to the end of the list, which also changes the order in which the remaining
      // drops are coloured.
      _drops.push_back(drop);
    }
  }

  std::vector<StartDrop>& _drops;
  int _sizeX, _sizeY;
  std::vector<bool> _listed;
  std::vector<StartDrop> _group;
};

}  // namespace

SpawnPointManager::SpawnPointManager(Match3Logic& level, SeededRand& random)
    : _level(level), _random(random) {}

void SpawnPointManager::setSpawnPointsInField() {
  const auto& points = _level.config().spawnPoints;
  _spawnPoints.reserve(points.size());  // the cells keep pointers to them
  for (const SpawnPointData& data : points) {
    _spawnPoints.emplace_back(data, _level.colorGenerator());
    _level.field().setSpawnPoint(*_level.field().getCell(data.coordinate), _spawnPoints.back());
  }
  // The order carries over: each update shuffles what the last one left.
  _updateIndexOrder.resize(points.size());
  std::iota(_updateIndexOrder.begin(), _updateIndexOrder.end(), std::uint16_t{0});
}

// One step of supply.

void SpawnPointManager::update(ActionStep& step) {
  shortenEndCascade();
  for (SpawnPoint& point : _spawnPoints)
    refresh(point);
  // Shuffled even when no point can work, so a step takes one draw for each listed point in any
  // case.
  VectorUtils::shuffle(_updateIndexOrder, _random);
  for (const std::uint16_t index : _updateIndexOrder) {
    SpawnPoint& point = _spawnPoints[index];
    CellModel& cell = *_level.field().getCell(point.getCoordinate());
    if (cell.isEnabledForSpawn() && point.isActive()) serve(point, cell, step);
  }
}

// One more colour makes matches rarer. Where that doesn't help, some point gives a single colour and would
// make matches for ever: then all points give all colours.
void SpawnPointManager::shortenEndCascade() {
  // A reference to the matcher's own counter, so the reset below takes effect there.
  int& matches = _level.matcher().nEndCascade;
  if (matches < NUM_CASCADE_FOR_ADD_NEW_COLOR || !_level.endGame().isGameFinished()) return;
  _level.colorGenerator().addOneColor();
  // Equal, not at least: the points are opened up once, with the third added colour.
  if (++_colorsAdded == COLORS_THAT_HELP)
    for (SpawnPoint& point : _spawnPoints)
      point.giveAllColors();
  // The counter has to climb by 23 before the next colour comes.
  matches = 1;
}

// A point sleeps while it could make neither a plain drop nor any requested one.
void SpawnPointManager::refresh(SpawnPoint& point) const {
  if (point.isActive() && point.canSpawnItemOfType(ObjectType::DEFAULT)) return;
  // For unit vectors the product is 1 only when both point the same way; it is 0 crosswise and -1
  // when they are opposed.
  if (point.getNormal().dot(_level.field().getCell(point.getCoordinate())->direction) == 1) point.activate();
  // Judged after the waking, so a point without use goes back to sleep within the same call.
  const bool useful =
      point.canSpawnItemOfType(ObjectType::DEFAULT) ||
      std::any_of(_itemRequestQueue.begin(), _itemRequestQueue.end(),
                  [&](const auto& request) { return point.canSpawnItemOfType(request.type); });
  if (!useful) point.deactivate();
}

void SpawnPointManager::serve(SpawnPoint& point, CellModel& cell, ActionStep& step) {
  // The delay counts calls of this method, not steps: three points at work take three off in one
  // step. A delay of 2 goes to 1, 0 and -1 and is due in the third call; one of 0 is due at once.
  for (DropSpawnRequest& request : _itemRequestQueue)
    request.spawnDelay = std::max(request.spawnDelay - 1, -1);

  // Stays as it is when no request is due, and then tells the kind and the excluded colour of an
  // ordinary drop.
  DropSpawnRequest next;
  const auto due = std::find_if(_itemRequestQueue.begin(), _itemRequestQueue.end(), [&](const auto& request) {
    return request.spawnDelay < 0 && point.canSpawnItemOfType(request.type);
  });
  if (due != _itemRequestQueue.end()) {
    next = *due;
    _itemRequestQueue.erase(due);
  }
  // A due request has passed this test already. It is for the ordinary drop, which a point limited
  // to other kinds must not make.
  if (!point.canSpawnItemOfType(next.type)) return;
  if (const ReelItem* first = point.takeFromReel())
    spawn(cell, first->type,
          first->color != ItemColor::NONE ? first->color : _level.colorGenerator().getRandomColor(), step);
  else
    spawn(cell, next.type, point.getRandomColor(next.excludedColor), step);
}

ItemModel& SpawnPointManager::spawn(CellModel& cell, ObjectType type, ItemColor color, ActionStep& step) {
  ItemModel& drop = _level.models().createItem(type, color);
  // The drop goes on the board before its record is made, because makeSpawn is given the drop and
  // the field but not the cell.
  _level.field().spawnDrop(cell, drop);
  ActionDataFactories::makeSpawn(drop, _level.field(), step);
  return drop;
}

// Requests.

void SpawnPointManager::removeRequestedSpawnsOfType(ObjectType type) {
  std::erase_if(_itemRequestQueue, [=](const auto& request) { return request.type == type; });
}

int SpawnPointManager::getNumberOfItemRequestsOfType(ObjectType type) const {
  return static_cast<int>(std::count_if(_itemRequestQueue.begin(), _itemRequestQueue.end(),
                                        [=](const auto& request) { return request.type == type; }));
}

void SpawnPointManager::activateAmmunitionOfType(ObjectType type) {
  for (SpawnPoint& point : _spawnPoints)
    point.ammunition.activateAmmunition(type);
}

void SpawnPointManager::deactivateAmmunitionOfType(ObjectType type) {
  for (SpawnPoint& point : _spawnPoints)
    point.ammunition.deactivateAmmunition(type);
}

void SpawnPointManager::clearItemCannonsAtCoord(FieldCoord coord) {
  // Out of the order list, a point is never served again. The point itself has to stay, since the
  // other indexes and the cells' pointers would no longer fit. Later shuffles take one draw fewer
  // for each point removed.
  std::erase_if(_updateIndexOrder,
                [&](std::uint16_t index) { return _spawnPoints[index].getCoordinate().isSameCell(coord); });
}

ItemModel& SpawnPointManager::replaceItemAtCoordWithNewItemType(CellModel& cell, ObjectType type,
                                                                ActionStep& step) {
  // An empty cell gets a new drop in a drawn colour and a spawn record; a drop that is there is
  // transformed, with no colour drawn here.
  if (!cell.item) return spawn(cell, type, _level.colorGenerator().getRandomColor(), step);
  ItemModel& drop = _level.field().transformDrop(*cell.item, type);
  ActionDataFactories::makeSilentTransform(drop, step);
  return drop;
}

// The first board.

void SpawnPointManager::setStartDropsOnField(std::vector<StartDrop> drops, bool useCompactGroup) {
  // Goes first and takes its cells out of the list, so that only the rest is filled at random.
  if (useCompactGroup) fillCompact(drops);
  fillRandom(drops);
}

void SpawnPointManager::fillRandom(std::span<const StartDrop> drops) {
  for (const StartDrop& drop : drops) {
    ItemColor color = _level.colorGenerator().getRandomColor();
    // At most 100 colours are drawn for a cell. When the hundredth would complete a match too, the
    // level's colours are gone through in order.
    for (int draw = 1; completesMatch(drop.x, drop.y, color); ++draw) {
      if (draw == MAX_COLOR_DRAWS) {
        color = firstFittingColor(drop.x, drop.y);
        break;
      }
      color = _level.colorGenerator().getRandomColor();
    }
    // Placed before the next cell is looked at, so that its check sees this drop.
    place(drop, color);
  }
}

// Groups without a colour left for them stay empty: drops fall in from above.
void SpawnPointManager::fillCompact(std::vector<StartDrop>& drops) {
  const int sizeX = _level.field().fieldSizeX, sizeY = _level.field().fieldSizeY;
  CompactGroupSweep sweep(drops, sizeX, sizeY);
  std::vector<std::vector<StartDrop>> groups;
  // Earlier corners have first choice. On a full board of 5 by 5 the first takes 16 of the 25
  // cells, the other three find too few, and 9 cells are left for the random filling.
  for (const auto& [x, y] :
       {std::pair(0, 0), std::pair(sizeX, 0), std::pair(sizeX, sizeY), std::pair(0, sizeY)})
    if (auto group = sweep.take(x, y); !group.empty()) groups.push_back(std::move(group));

  // Each colour taken out goes to one group only. With three colours and four groups the last
  // group gets none, and as its cells have left the list, the random filling passes them by as
  // well.
  std::vector<ItemColor> colors = _level.colorGenerator().getColors(), groupColors;
  for (std::size_t i = 0; i < groups.size() && !colors.empty(); ++i)
    groupColors.push_back(*VectorUtils::randomPop(colors, _random));
  for (std::size_t i = 0; i < groupColors.size(); ++i)
    fillGroup(groups[i], groupColors[i]);
}

void SpawnPointManager::fillGroup(std::span<const StartDrop> group, ItemColor groupColor) {
  int placed = 0;
  for (const StartDrop& drop : group) {
    // A cell where the group's colour would complete a match gets another and does not count
    // towards the 8. Along an empty row of nine, swept from cell 0, the colour goes to cells 0, 1,
    // 3, 4, 6 and 7.
    if (placed < COMPACT_GROUP_PART && !completesMatch(drop.x, drop.y, groupColor)) {
      place(drop, groupColor);
      ++placed;
      continue;
    }
    // A new copy for each cell. Every failed colour is taken out of it, so the search ends after
    // one try for each colour at the latest.
    std::vector<ItemColor> colors = _level.colorGenerator().getColors();
    auto color = VectorUtils::randomPop(colors, _random);
    while (color && completesMatch(drop.x, drop.y, *color))
      color = VectorUtils::randomPop(colors, _random);
    place(drop, color ? *color : firstFittingColor(drop.x, drop.y));
  }
}

void SpawnPointManager::place(const StartDrop& drop, ItemColor color) {
  // Unlike spawn, this leaves no record in a step.
  _level.field().setItemToCell(*_level.field().getCell(drop.x, drop.y),
                               _level.models().createItem(drop.type, color));
}

// For a cell where chance finds nothing: a match at the start is better than a drop without a colour.
ItemColor SpawnPointManager::firstFittingColor(int x, int y) const {
  const std::vector<ItemColor> colors = _level.colorGenerator().getColors();
  const auto fitting = std::find_if(colors.begin(), colors.end(),
                                    [&](ItemColor color) { return !completesMatch(x, y, color); });
  // The level must have at least one colour, as an empty list has no front.
  return fitting != colors.end() ? *fitting : colors.front();
}

bool SpawnPointManager::completesMatch(int x, int y, ItemColor color) const {
  const auto has = [&](int column, int row) {
    // Asked for places beyond the edge too, so the check relies on getItem giving null there.
    const ItemModel* item = _level.field().getItem(column, row);
    return item && item->color == color;
  };
  // Counts equal neighbours in one direction, two at most. The cell itself makes the third, so one
  // on each side is enough, as are two on the same side.
  const auto run = [&](int dx, int dy) {
    int length = 0;
    while (length < 2 && has(x + dx * (length + 1), y + dy * (length + 1)))
      ++length;
    return length;
  };
  if (run(1, 0) + run(-1, 0) >= 2 || run(0, 1) + run(0, -1) >= 2) return true;
  // Each pair of signs is one of the four squares of 2 by 2 that have this cell as a corner; three
  // equal neighbours in one of them count as a match.
  for (const int dy : {1, -1})
    for (const int dx : {1, -1})
      if (has(x + dx, y + dy) && has(x, y + dy) && has(x + dx, y)) return true;
  return false;
}

}  // namespace ravelo
