#include "match3/level/GameFieldData.h"

#include <algorithm>
#include <numeric>

#include "match3/level/LevelConfig.h"
#include "match3/level/LevelInfo.h"

namespace ravelo {

namespace {

constexpr int CLOSED_CELL = 40000;
constexpr int FLOODED_CELL = 40200;

// Of several drops or colours the last one counts; what means nothing here is passed over.
GameFieldData::Tile decode(const std::vector<int>& codes) {
  GameFieldData::Tile tile;
  for (const int code : codes) {
    if (code == CLOSED_CELL) {
      tile.close = true;
    } else if (code == FLOODED_CELL) {
      tile.flooded = true;
    } else if (const ItemColor color = colorByCode(code); color != ItemColor::NONE) {
      tile.color = color;
    } else if (const ObjectType drop = ItemType::getTypeByCode(code); drop != ObjectType::NONE) {
      tile.drop = drop;
    } else if (const ObjectType blocker = BlockerType::getTypeByCode(code);
               blocker != ObjectType::NONE && !BlockerType::isHiddenTarget(blocker) &&
               !BlockerType::isHiddenFly(blocker)) {
      tile.blockers.push_back(blocker);
    }
  }
  return tile;
}

// What the points that choose colours have in common. A list that has run empty starts anew with the next
// such point.
std::vector<ItemColor> commonColors(const std::vector<SpawnPointData>& points) {
  std::vector<ItemColor> common;
  for (const SpawnPointData& point : points) {
    if (common.empty())
      common = point.colors;
    else if (!point.colors.empty())
      std::erase_if(common, [&](ItemColor color) {
        return std::find(point.colors.begin(), point.colors.end(), color) == point.colors.end();
      });
  }
  return common;
}

int sumOf(const std::map<std::string, int>& counts) {
  return std::accumulate(counts.begin(), counts.end(), 0,
                         [](int sum, const auto& entry) { return sum + entry.second; });
}

}  // namespace

GameFieldData::GameFieldData(const LevelConfig& config, const LevelInfo& info)
    : sizeX(config.sizeX()), sizeY(config.sizeY()), spawnPointColors(commonColors(config.spawnPoints)) {
  for (const auto& row : config.tileMap)
    for (const std::vector<int>& codes : row)
      tiles.push_back(decode(codes));
  if (config.levelVariant.type == LevelType::CROSS_LINE)
    for (const BubbleSystem& system : config.levelVariant.saveBubble)
      bubbleOutPoints.insert(bubbleOutPoints.end(), system.saveLineSegment.begin(),
                             system.saveLineSegment.end());
  isLoser =
      info.usePlayerHelp && !info.complete && info.lastLevel && info.repeat >= config.repeatNumberForHelp;
  useCompactGroup = isLoser;
}

int GameFieldData::getUsedBoostersCount() const {
  return sumOf(usedBoosters);
}
int GameFieldData::getBuyedMovesCount() const {
  return sumOf(buyedMoves);
}

}  // namespace ravelo
