#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "match3/board/Direction.h"
#include "match3/board/FieldCoord.h"
#include "match3/catalogue/ItemColor.h"
#include "match3/catalogue/ObjectType.h"
#include "match3/catalogue/Vocabulary.h"
#include "match3/level/Portal.h"

namespace ravelo {

class Match3EventDispatcher;
class Value;

// A drop that a spawn point makes before all others.
struct ReelItem {
  ObjectType type = ObjectType::DEFAULT;
  ItemColor color = ItemColor::NONE;  // NONE: any
};

// Where new drops come from, as the level describes it.
struct SpawnPointData {
  int id = 0;  // points with one id are configured together
  FieldCoord coordinate;
  std::optional<Normal> normal;        // the way in which drops enter; a level without one is refused
  std::vector<ItemColor> colors;       // empty: all colours in play
  std::vector<ObjectType> ammunition;  // empty: everything
  std::vector<ReelItem> reel;          // no level file has one: for levels made by code
};

// Special drops that come every few swaps.
struct SpecialDropAmmunitionData {
  ObjectType ammunitionType = ObjectType::NONE;
  int spawnInterval = 0;  // 0 or less: never
  int amountPerSpawn = 0;
  int initialSpawnIntervalCounterValue = 0;
};

// One goal of a collector level: a colour or a kind of drop.
struct CollectorTarget {
  int code = 0;  // 0: none
  int count = 0;
};

// The goal of a level and what belongs to it. Each type of level reads its own part.
struct LevelVariantsConfig {
  LevelType type = LevelType::NONE;
  int movesLimit = 50;
  std::array<int, 3> scoreTargets{10000, 20000, 30000};  // one star each

  struct Potion {                      // COLLECT_CONTAINER and CROSS_LINE
    bool autoFill = true;              // mist rows from the tile map, else manualFillRows
    bool replaceOutsideScreen = true;  // new potions may come from above the window
    std::vector<MistFillRow> manualFillRows;
    int spawnPotionAfterNumSwitches = 0;
    int minNumPotionOnScreen = 0, maxNumPotionOnScreen = 0;
  } potion;
  std::vector<BubbleSystem> saveBubble;                                                // CROSS_LINE
  std::vector<CollectorTarget> collectorTargets{{10007, 20}, {10001, 0}, {10001, 0}};  // COLLECTOR
  int preferredNumberOfRabbits = 3, preferredNumberOfFireFlies = 20;                   // FIND_HIDDEN
  std::array<int, 2> leftTargets{}, rightTargets{};  // BATTLE: colour codes, 0 where none
  int targetCount = 0;                               // BATTLE
  int chanceToGrow = 50;                             // CLEAN_TILES: per cent
};

// One level as its author wrote it, read once at the level's start. Nothing changes it afterwards but the
// seed, which the start writes back.
struct LevelConfig {
  static constexpr int MAX_SIZE = 455;  // rows or columns; see also CellSet::MAX_CELLS

  LevelVariantsConfig levelVariant;
  std::uint32_t randomSeed = 0;      // 0 until one is chosen: the level has no fixed seed
  std::vector<std::uint32_t> seeds;  // for repeated plays
  int numberOfItemColors = 6;
  std::array<double, COLOR_ID_COUNT> colorWeights{1, 1, 1, 1, 1, 1, 1, 1, 1};  // by colour id

  // Rows of cells of codes, all rows of one length; every cell has a direction.
  std::vector<std::vector<std::vector<int>>> tileMap;
  std::vector<std::vector<Direction>> accelerationMap;
  int sizeX() const { return tileMap.empty() ? 0 : static_cast<int>(tileMap.front().size()); }
  int sizeY() const { return static_cast<int>(tileMap.size()); }

  std::vector<Portal> portals;
  std::vector<PortalTube> portalTubes;
  std::vector<SpawnPointData> spawnPoints;
  std::vector<FieldCoord> cameraTargets{{4, 4}};
  std::vector<SpecialDropAmmunitionData> specialItemsAmmunitionData;
  int stoneSpawnRate = 0, minNumStoneOnScreen = 0, maxNumStoneOnScreen = 0;

  double soCloseTargetPercent = 0.9;
  int soCloseTargetValue = 1;
  int repeatNumberForHelp = 15;
  bool showAcceleration = false;
  bool reverseLevelIntroCameraScroll = false;
};

// Reads level descriptions. Levels come from the server, from the level editor and from pasted logs: bad
// values are reported and replaced, bad entries left out, and a level that cannot be played is refused.
namespace LevelConfigFactory {
// None when the level is refused; the bus has heard why.
std::unique_ptr<LevelConfig> createFromObject(const Value& object, Match3EventDispatcher& bus);
// The keys of a level that nothing reads: they are misspelt, or belong to another goal.
std::vector<std::string> unreadKeys(const Value& object);
}  // namespace LevelConfigFactory

}  // namespace ravelo
