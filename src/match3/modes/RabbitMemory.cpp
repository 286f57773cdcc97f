#include "match3/modes/RabbitMemory.h"

#include <algorithm>

#include "match3/board/FieldModel.h"
#include "match3/damage/DamageChain.h"
#include "match3/fireflies/FireFlyManager.h"
#include "match3/level/LevelConfig.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {

bool hasIce(const CellModel& cell) {
  return cell.getBlockerByRootType(ObjectType::ICE);
}

// Larger objects first. Equal ones end in an order that only this very exchange sort gives, and levels are
// replayed by it.
void sortBySize(std::vector<MemoryObject>& objects) {
  const auto size = [](const MemoryObject& object) {
    return traits(object.blockerType).width * traits(object.blockerType).height;
  };
  for (std::size_t i = 0; i < objects.size(); ++i)
    for (std::size_t j = i + 1; j < objects.size(); ++j)
      if (size(objects[i]) < size(objects[j])) std::swap(objects[i], objects[j]);
}

bool fits(const MemoryObject& object, const std::vector<MemoryObject>& others) {
  return std::none_of(others.begin(), others.end(),
                      [&object](const MemoryObject& other) { return object.overlaps(other); });
}

}  // namespace

MemoryObject::MemoryObject(ObjectType type, FieldCoord corner)
    : blockerType(type),
      topLeft(corner),
      bottomRight{corner.x + traits(type).width - 1, corner.y + traits(type).height - 1},
      healthAreas(cells()) {}

std::vector<FieldCoord> MemoryObject::cells() const {
  std::vector<FieldCoord> cells;
  for (int y = topLeft.y; y <= bottomRight.y; ++y)
    for (int x = topLeft.x; x <= bottomRight.x; ++x)
      cells.push_back({x, y});
  return cells;
}

bool MemoryObject::covers(FieldCoord coord) const {
  return coord.x >= topLeft.x && coord.x <= bottomRight.x && coord.y >= topLeft.y && coord.y <= bottomRight.y;
}

bool MemoryObject::overlaps(const MemoryObject& other) const {
  return topLeft.x <= other.bottomRight.x && other.topLeft.x <= bottomRight.x &&
         topLeft.y <= other.bottomRight.y && other.topLeft.y <= bottomRight.y;
}

void MemoryObject::hit(FieldCoord coord) {
  const auto isHit = [coord](FieldCoord cell) { return cell.isSameCell(coord); };
  if (std::erase_if(healthAreas, isHit) > 0) naked = true;
}

RabbitMemory::RabbitMemory(Match3Logic& level)
    : _level(level),
      _random(level.config().randomSeed),
      _bricks(static_cast<int>(level.field().cells().size())) {
  level.communicator().addListener(*this);
}

// At the start of the level.

void RabbitMemory::deploy() {
  const LevelVariantsConfig& goal = _level.config().levelVariant;
  _rabbits = choose(ObjectType::HIDDEN_TARGET, goal.preferredNumberOfRabbits, {});
  _boxes = choose(ObjectType::HIDDEN_FLY, goal.preferredNumberOfFireFlies, _rabbits);
  for (const CellModel& cell : _level.field().cells())
    _bricks.put(cell.index, hasIce(cell));
  placeUnderIce(_rabbits);
  placeUnderIce(_boxes);
}

// Wherever the level's author marked one, as long as it fits on the board.
RabbitMemory::Objects RabbitMemory::findCandidates(ObjectType rootType) const {
  const FieldModel& field = _level.field();
  const auto isOpen = [&field](FieldCoord coord) {
    const CellModel* cell = field.getCell(coord);
    return cell && !cell->closed;
  };
  Objects candidates;
  for (const CellModel& cell : field.cells())
    for (const int code :
         _level.config().tileMap[static_cast<std::size_t>(cell.y)][static_cast<std::size_t>(cell.x)]) {
      const ObjectType type = BlockerType::getTypeByCode(code);
      if (type == ObjectType::NONE || traits(type).rootType != rootType) continue;
      MemoryObject object(type, cell.getCoordinate());
      if (std::all_of(object.healthAreas.begin(), object.healthAreas.end(), isOpen))
        candidates.push_back(std::move(object));
    }
  return candidates;
}

RabbitMemory::Objects RabbitMemory::choose(ObjectType rootType, int wanted, const Objects& avoid) {
  Objects candidates = findCandidates(rootType);
  VectorUtils::shuffle(candidates, _random);
  sortBySize(candidates);
  Objects chosen;
  for (MemoryObject& candidate : candidates) {
    if (static_cast<int>(chosen.size()) >= wanted) break;
    if (fits(candidate, chosen) && fits(candidate, avoid)) chosen.push_back(std::move(candidate));
  }
  return chosen;
}

// What lies outside the ice shows from the start; an object that is not under ice at all is none.
void RabbitMemory::placeUnderIce(Objects& objects) {
  FieldModel& field = _level.field();
  for (MemoryObject& object : objects)
    for (const FieldCoord coord : object.cells())
      if (!_bricks.has(field.getCell(coord)->index)) object.hit(coord);
  std::erase_if(objects, [](const MemoryObject& object) { return object.getHealth() == 0; });
  for (MemoryObject& object : objects) {
    object.blockerModel = &_level.models().createBlocker(object.blockerType);
    field.setBlockerToCell(object.topLeft.x, object.topLeft.y, *object.blockerModel);
  }
}

// What others ask.

int RabbitMemory::numRevealedRabbits() const {
  return static_cast<int>(std::count_if(_rabbits.begin(), _rabbits.end(),
                                        [](const MemoryObject& rabbit) { return rabbit.getHealth() == 0; }));
}

bool RabbitMemory::hasFireFlyAtCoord(FieldCoord coord) const {
  return std::any_of(_boxes.begin(), _boxes.end(),
                     [coord](const MemoryObject& box) { return box.covers(coord); });
}

const MemoryObject* RabbitMemory::getRabbitFromCoord(FieldCoord coord) const {
  for (const MemoryObject& rabbit : _rabbits)
    if (rabbit.covers(coord)) return &rabbit;
  return nullptr;
}

bool RabbitMemory::hasBrickToBreak(const CellModel& cell) const {
  return _bricks.has(cell.index);
}

// During the game.

void RabbitMemory::onBlockerRemoved(BlockerModel& blocker, ActionStep& step) {
  if (!BlockerType::isIce(blocker.type)) return;
  const int brick = _level.field().getCell(blocker.coord())->index;
  if (!_bricks.has(brick)) return;
  _bricks.remove(brick);

  DamageChain& damage = _level.damage();
  uncover(_rabbits, blocker.coord(),
          [&](const MemoryObject& rabbit) { damage.destroyTarget(*rabbit.blockerModel, step); });
  uncover(_boxes, blocker.coord(), [&](const MemoryObject& box) {
    damage.destroyTarget(*box.blockerModel, step);
    // Only now: a box that this one's damage has opened sends its fire-flies first.
    std::vector<FieldCoord> cells = box.cells();
    VectorUtils::shuffle(cells, _random);
    _level.fireFlyManager().addSprayer(std::move(cells));
  });
}

// A reveal does damage that may clear more ice, and come here again.
template <class Function>
void RabbitMemory::uncover(Objects& objects, FieldCoord coord, Function reveal) {
  for (MemoryObject& object : objects) {
    if (object.getHealth() == 0) continue;
    object.hit(coord);
    if (object.getHealth() == 0) reveal(object);
  }
}

}  // namespace ravelo
