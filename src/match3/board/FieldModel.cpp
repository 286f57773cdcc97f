#include "match3/board/FieldModel.h"

#include <algorithm>
#include <cstdlib>

#include "match3/level/Portal.h"
#include "match3/spawn/SpawnPoint.h"
#include "match3/turn/GameCommunicator.h"

namespace ravelo {

namespace {
constexpr int DROP_LAYER = 30;

bool isMatchable(const ItemModel& item) {
  return item.traits().colored && item.traits().destructible;
}
}  // namespace

FieldModel::FieldModel(int sizeX, int sizeY, ModelFactory& models, GameCommunicator& communicator)
    : fieldSizeX(sizeX),
      fieldSizeY(sizeY),
      activeBoardArea(sizeX, sizeY),
      _models(models),
      _communicator(communicator),
      _cells(static_cast<std::size_t>(sizeX * sizeY)),
      _vacant(sizeX * sizeY),
      _moving(sizeX * sizeY),
      _movingDrops(sizeX * sizeY),
      _specials(sizeX * sizeY) {
  _colors.fill(CellSet(sizeX * sizeY));
  for (int i = 0; i < sizeX * sizeY; ++i) {
    CellModel& cell = cellAt(i);
    cell.index = i;
    cell.x = i % sizeX;
    cell.y = i / sizeX;
    refresh(cell);
  }
  for (CellModel& cell : _cells)
    turn(cell);
}

// Building.

void FieldModel::close(CellModel& cell) {
  cell.closed = true;
  refresh(cell);
}

void FieldModel::setupPortal(CellModel& cell, const Portal& portal) {
  cell._portals.push_back(&portal);
}

void FieldModel::directTo(CellModel& cell, Direction direction) {
  cell.initialDirection = direction;
  turn(cell);
}

void FieldModel::setSpawnPoint(CellModel& cell, SpawnPoint& point) {
  cell._spawnPoints.push_back(&point);
  turn(cell);
}

void FieldModel::setFlooded(CellModel& cell, bool flooded) {
  if (cell.flooded == flooded) return;
  cell.flooded = flooded;
  turn(cell);
}

void FieldModel::turn(CellModel& cell) {
  cell.direction = cell.initialDirection;
  if (cell.flooded) {
    // Mist turns a cell back toward the one that fed it.
    const FeederList& feeders = cell._fallFeeders;
    const bool oneFeeder = feeders.size() == 1 && cell._portals.empty();
    cell.direction = opposite(oneFeeder ? feeders[0]->initialDirection : cell.initialDirection);
  }

  const Direction ahead = cell.direction, left = leftOf(ahead);
  const auto at = [&](int forward, int sideways) {
    return getCell(cell.x + forward * dx(ahead) + sideways * dx(left),
                   cell.y + forward * dy(ahead) + sideways * dy(left));
  };
  cell._neighbors = {at(-1, 0), at(1, 0), at(0, 1), at(0, -1), at(1, 1), at(1, -1), at(-1, 1), at(-1, -1)};
  for (const Portal* portal : cell._portals) {
    const double agrees = portal->normal.dot(ahead);
    if (agrees != 1 && agrees != -1) continue;
    const Neighbor replaced = agrees == 1 ? Neighbor::BEHIND : Neighbor::IN_FRONT;
    cell._neighbors[static_cast<std::size_t>(replaced)] = getCell(*portal->connection);
  }
  for (SpawnPoint* point : cell._spawnPoints) {
    if (point->getNormal().dot(ahead) == 1)
      point->activate();
    else
      point->deactivate();
  }
}

void FieldModel::connectCells() {
  using enum Neighbor;
  for (CellModel& cell : _cells) {
    cell._fallFeeders.clear();
    for (const Neighbor which : {BEHIND, LEFT, RIGHT, NORTH_EAST, NORTH_WEST, SOUTH_EAST, SOUTH_WEST}) {
      CellModel* feeder = cell.neighbor(which);
      if (feeder && !feeder->closed && feeder->getTileInFront() == &cell) cell._fallFeeders.add(feeder);
    }

    cell._slideFeeders.clear();
    const Direction ahead = cell.direction, left = leftOf(ahead), right = rightOf(ahead);
    const auto addSlide = [&cell](Neighbor which, Direction one, Direction other) {
      CellModel* feeder = cell.neighbor(which);
      if (feeder && !feeder->closed && (feeder->direction == one || feeder->direction == other))
        cell._slideFeeders.add(feeder);
    };
    addSlide(NORTH_WEST, right, right);
    addSlide(NORTH_EAST, left, left);
    addSlide(SOUTH_WEST, ahead, right);
    addSlide(SOUTH_EAST, ahead, left);
  }
}

// Looking things up.

ItemModel* FieldModel::getItem(int x, int y) const {
  const CellModel* cell = getCell(x, y);
  return cell ? cell->item : nullptr;
}

BaseModel* FieldModel::getOnTop(int x, int y) const {
  const CellModel* cell = getCell(x, y);
  return cell ? cell->getOnTop() : nullptr;
}

bool FieldModel::hasDustAtCoord(FieldCoord coord) const {
  const CellModel* cell = getCell(coord);
  return cell && cell->getBlockerByType(ObjectType::DUST);
}

std::vector<ItemModel*> FieldModel::getActiveItems(ObjectType type) {
  std::vector<ItemModel*> items;
  forEachActiveCell([&](CellModel& cell) {
    if (cell.item && cell.item->type == type) items.push_back(cell.item);
  });
  return items;
}

std::vector<BlockerModel*> FieldModel::getActiveBlockersOfType(ObjectType type) {
  std::vector<BlockerModel*> found;
  forEachActiveCell([&](CellModel& cell) {
    for (BlockerModel* blocker : cell.blockers)
      if (blocker->type == type) found.push_back(blocker);
  });
  return found;
}

int FieldModel::numberOfActiveColoredDrops() {
  int count = 0;
  forEachActiveCell([&](CellModel& cell) {
    if (cell.isItemOnTop() && cell.item->traits().colored) ++count;
  });
  return count;
}

bool FieldModel::hasActivated() {
  return someActiveCell([](CellModel& cell) { return cell.item && cell.item->canBeActivated(); });
}

ItemColor FieldModel::getDominantColor(ItemColor exclude) {
  std::array<int, COLOR_ID_COUNT> counts{};
  forEachActiveCell([&](CellModel& cell) {
    if (cell.item && cell.item->traits().colored) ++counts[static_cast<std::size_t>(idOf(cell.item->color))];
  });
  int best = 0;
  ItemColor dominant = ItemColor::NONE;
  for (int id = 1; id <= DROP_COLOR_COUNT; ++id) {
    const int count = counts[static_cast<std::size_t>(id)];
    if (colorFromId(id) == exclude || count < best) continue;
    best = count;
    dominant = colorFromId(id);
  }
  return dominant;
}

std::vector<FieldCoord> FieldModel::getCellsCoordByRadius(int centerX, int centerY, int radius) const {
  std::vector<FieldCoord> ring;
  for (int y = activeBoardArea.topLeft.y; y <= activeBoardArea.bottomRight.y; ++y)
    for (int x = activeBoardArea.topLeft.x; x <= activeBoardArea.bottomRight.x; ++x) {
      const int square = (x - centerX) * (x - centerX) + (y - centerY) * (y - centerY);
      if (square >= radius * radius && square < (radius + 1) * (radius + 1)) ring.push_back({x, y});
    }
  return ring;
}

bool FieldModel::canSwap(FieldCoord from, FieldCoord to) const {
  if (std::abs(from.x - to.x) + std::abs(from.y - to.y) != 1) return false;
  const CellModel *first = getCell(from), *second = getCell(to);
  return first && second && first->isItemOnTop() && second->isItemOnTop();
}

WindowMask FieldModel::windowMask(const CellSet& set) const {
  const FieldCoord from = activeBoardArea.topLeft, to = activeBoardArea.bottomRight;
  const int width = to.x - from.x + 1, height = to.y - from.y + 1;
  if (fieldSizeX == WINDOW_SIZE && width == WINDOW_SIZE) {
    // The usual board: its rows are the window's rows.
    const int first = from.y * WINDOW_SIZE, next = first + 64;
    const std::uint64_t rest = next < CellSet::MAX_CELLS ? set.from(next) : 0;
    const WindowMask bits = WindowMask{set.from(first)} | WindowMask{rest} << 64;
    return bits & ((WindowMask{1} << (height * WINDOW_SIZE)) - 1);
  }
  WindowMask mask = 0;
  for (int y = 0; y < height; ++y) {
    const std::uint64_t row = set.from((from.y + y) * fieldSizeX + from.x) & ((1u << width) - 1);
    mask |= WindowMask{row} << (y * WINDOW_SIZE);
  }
  return mask;
}

std::array<WindowMask, COLOR_ID_COUNT> FieldModel::colorMasks() const {
  std::array<WindowMask, COLOR_ID_COUNT> masks{};
  const WindowMask still = ~windowMask(_movingDrops);
  for (std::size_t id = 1; id < masks.size(); ++id)
    masks[id] = windowMask(_colors[id]) & still;
  return masks;
}

// Changes.

void FieldModel::refresh(CellModel& cell) {
  const BlockerModel* top = cell.getBlockerOnTop();
  cell.blocked = top && top->traits().blocker;
  cell.antimove = top && top->traits().antiMove;
  const ItemModel* item = cell.item;
  _vacant.put(cell.index, !item && !cell.closed && !cell.blocked && !cell.antimove);
  _specials.put(cell.index, item && item->type != ObjectType::DEFAULT);
  _movingDrops.put(cell.index, item && item->inMove);

  const ItemColor color = item && !cell.blocked && isMatchable(*item) ? item->color : ItemColor::NONE;
  if (color == cell._matchColor) return;
  if (cell._matchColor != ItemColor::NONE)
    _colors[static_cast<std::size_t>(cell._matchColor)].remove(cell.index);
  if (color != ItemColor::NONE) _colors[static_cast<std::size_t>(color)].add(cell.index);
  cell._matchColor = color;
}

void FieldModel::markMoving(CellModel& cell) {
  cell.inMove = true;
  _moving.add(cell.index);
}

void FieldModel::setItemToCell(CellModel& cell, ItemModel& item) {
  item.x = static_cast<std::int16_t>(cell.x);
  item.y = static_cast<std::int16_t>(cell.y);
  cell.item = &item;
  refresh(cell);
}

void FieldModel::clearItem(CellModel& cell) {
  cell.item = nullptr;
  refresh(cell);
}

void FieldModel::swap(CellModel& first, CellModel& second) {
  ItemModel& item = *first.item;
  setItemToCell(first, *second.item);
  setItemToCell(second, item);
}

ItemModel& FieldModel::transformDrop(const ItemModel& target, ObjectType toType, ItemColor toColor,
                                     int delay) {
  const ObjectType type = toType == ObjectType::NONE ? target.type : toType;
  const ItemColor color = toColor == ItemColor::NONE ? target.color : toColor;
  ItemModel& item = delay > 0 ? _models.createTimed(type, color, delay) : _models.createItem(type, color);
  setItemToCell(*getCell(target.x, target.y), item);
  return item;
}

void FieldModel::insertBlocker(CellModel& cell, BlockerModel& blocker) {
  const int layer = blocker.traits().zLayer;
  const auto place =
      std::find_if(cell.blockers.begin(), cell.blockers.end(),
                   [layer](const BlockerModel* other) { return other->traits().zLayer < layer; });
  cell.blockers.insert(place, &blocker);
  if (layer > DROP_LAYER) ++cell._overItem;
  refresh(cell);
}

template <class Function>
void FieldModel::forEachCovered(const BaseModel& model, Function function) {
  const ObjectTraits& traits = model.traits();
  for (int x = model.x; x < model.x + traits.width; ++x)
    for (int y = model.y; y < model.y + traits.height; ++y)
      if (CellModel* cell = getCell(x, y)) function(*cell);
}

void FieldModel::setBlockerToCell(int x, int y, BlockerModel& blocker) {
  blocker.x = static_cast<std::int16_t>(x);
  blocker.y = static_cast<std::int16_t>(y);
  forEachCovered(blocker, [&](CellModel& cell) { insertBlocker(cell, blocker); });
}

void FieldModel::setStage(BlockerModel& blocker, int lives) {
  const int change = lives - blocker.lives;
  blocker.lives = static_cast<std::int16_t>(lives);
  if (lives <= 0) return;  // it keeps the name of the stage that was hit last
  // The stages of a kind follow each other.
  blocker.type = static_cast<ObjectType>(static_cast<int>(blocker.type) + change);
}

void FieldModel::removeBlocker(BlockerModel& blocker) {
  forEachCovered(blocker, [&](CellModel& cell) {
    if (std::erase(cell.blockers, &blocker) == 0) return;
    if (blocker.traits().zLayer > DROP_LAYER) --cell._overItem;
    refresh(cell);
    markMoving(cell);
  });
}

void FieldModel::spawnDrop(CellModel& cell, ItemModel& item) {
  item.inMove = true;
  setItemToCell(cell, item);
  markMoving(cell);
}

void FieldModel::moveDrop(CellModel& from, CellModel& to) {
  ItemModel& item = *from.item;
  clearItem(from);
  spawnDrop(to, item);
}

void FieldModel::removeDrop(CellModel& cell) {
  clearItem(cell);
  markMoving(cell);
}

void FieldModel::removeFromCell(BaseModel& model, ActionStep& step) {
  if (ItemModel* item = asItem(&model)) {
    removeDrop(*getCell(item->x, item->y));
    _communicator.onItemRemoved(*item, step);
  } else {
    auto& blocker = static_cast<BlockerModel&>(model);
    removeBlocker(blocker);
    _communicator.onBlockerRemoved(blocker, step);
  }
}

void FieldModel::takeDamage(BaseModel& model, ActionStep& step) {
  if (BlockerModel* blocker = asBlocker(&model))
    setStage(*blocker, blocker->lives - 1);
  else
    --model.lives;
  if (model.lives <= 0) destroy(model, step);
}

void FieldModel::takeDoubleDamage(BaseModel& model, ActionStep& step) {
  if (!model.traits().destroyFromDoubleDamage) return takeDamage(model, step);
  model.lives = 0;
  destroy(model, step);
}

void FieldModel::destroy(BaseModel& model, ActionStep& step) {
  const ItemModel* item = asItem(&model);
  if (item && item->traits().nextType != ObjectType::NONE)
    transformDrop(*item, item->traits().nextType, item->color);
  else
    removeFromCell(model, step);
}

bool isSplashTaker(const BaseModel& model, const CellModel& cell) {
  if (!model.traits().antiMove) return model.traits().splashTaker;
  return cell.stackSize() > 1 && cell.stackAt(1)->traits().splashTaker;
}

}  // namespace ravelo
