#include "match3/board/BoardBuilder.h"

#include "match3/board/FieldModel.h"
#include "match3/hints/DropsMoveHelper.h"
#include "match3/level/GameFieldData.h"
#include "match3/level/LevelConfig.h"
#include "match3/spawn/SpawnPointManager.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {

constexpr int MAX_FILL_ATTEMPTS = 50;

// The order matters: pipes stand before gravity does, and mist turns each cell by what fed it before any
// mist came.
void buildCells(Match3Logic& level) {
  FieldModel& field = level.field();
  const LevelConfig& config = level.config();
  const auto tileOf = [&level](const CellModel& cell) -> const GameFieldData::Tile& {
    return level.gdata().tile(cell.x, cell.y);
  };

  for (CellModel& cell : field.cells())
    if (tileOf(cell).close) field.close(cell);
  for (const Portal& portal : config.portals)
    field.setupPortal(*field.getCell(portal.coordinate), portal);
  for (CellModel& cell : field.cells())
    field.directTo(
        cell, config.accelerationMap[static_cast<std::size_t>(cell.y)][static_cast<std::size_t>(cell.x)]);
  field.connectCells();
  level.spawnPointManager().setSpawnPointsInField();
  for (const CellModel& cell : field.cells())
    for (const ObjectType blocker : tileOf(cell).blockers)
      field.setBlockerToCell(cell.x, cell.y, level.models().createBlocker(blocker));
  for (CellModel& cell : field.cells())
    field.setFlooded(cell, tileOf(cell).flooded);
  field.connectCells();
}

// Every drop with a colour of its own stands before the others get theirs.
void placeDrops(Match3Logic& level) {
  FieldModel& field = level.field();
  const GameFieldData& data = level.gdata();
  std::vector<StartDrop> toColor;
  for (CellModel& cell : field.cells()) {
    const GameFieldData::Tile& tile = data.tile(cell.x, cell.y);
    if (cell.closed || tile.drop == ObjectType::NONE) continue;
    if (tile.color == ItemColor::NONE)
      toColor.push_back({tile.drop, cell.x, cell.y});
    else
      field.setItemToCell(cell, level.models().createItem(tile.drop, tile.color));
  }
  level.spawnPointManager().setStartDropsOnField(std::move(toColor), data.useCompactGroup);
}

}  // namespace

void buildBoard(Match3Logic& level) {
  buildCells(level);
  FieldModel& field = level.field();
  for (int attempt = 0; attempt < MAX_FILL_ATTEMPTS; ++attempt) {
    for (CellModel& cell : field.cells())
      if (cell.item) field.clearItem(cell);
    placeDrops(level);
    if (level.moveHelper().hasPossibleComboOrMix() || field.numberOfActiveColoredDrops() <= 2) break;
  }
}

}  // namespace ravelo
