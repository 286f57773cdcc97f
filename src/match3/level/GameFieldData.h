#pragma once

#include <map>
#include <string>
#include <vector>

#include "match3/board/FieldCoord.h"
#include "match3/catalogue/ItemColor.h"
#include "match3/catalogue/ObjectType.h"

namespace ravelo {

struct LevelConfig;
struct LevelInfo;

// A level's tile map in plain words, and the counters that reports ask for at its end.
struct GameFieldData {
  GameFieldData(const LevelConfig& config, const LevelInfo& info);

  struct Tile {
    bool close = false;
    bool flooded = false;
    ObjectType drop = ObjectType::NONE;  // without one the cell starts empty, whatever its colour
    ItemColor color = ItemColor::NONE;   // NONE: the fill chooses
    std::vector<ObjectType> blockers;    // hidden objects are placed by their mode
  };
  const Tile& tile(int x, int y) const { return tiles[static_cast<std::size_t>(y * sizeX + x)]; }

  int sizeX, sizeY;
  std::vector<Tile> tiles;                  // in row order
  std::vector<FieldCoord> bubbleOutPoints;  // save lines
  std::vector<ItemColor> spawnPointColors;  // common to the spawn points that choose colours

  // Help for a player who is stuck on the level: two colours come more often, and each corner of the first
  // board is rich in a colour of its own.
  bool isLoser = false;
  bool useCompactGroup = false;
  std::vector<ItemColor> dominantColors;

  int shuffle = 0;
  bool shuffleError = false;  // no board with a move was found
  bool fallError = false;     // the board did not come to rest
  double cascade = 0;         // sum over all moves
  std::map<std::string, int> usedBoosters, buyedMoves;
  int getUsedBoostersCount() const;
  int getBuyedMovesCount() const;
};

}  // namespace ravelo
