#include <gmock/gmock.h>

#include "base/Json.h"
#include "match3/MessageLog.h"
#include "match3/level/GameFieldData.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelInfo.h"
#include "match3/level/VerifyingKeyType.h"

namespace ravelo {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// A sound level of nine by nine plain drops, with the given keys over its own.
Value levelObject(std::string_view keys = "{}") {
  Value object = Json::parse(R"({"protocolVersion": "1.0", "levelType": "collector", "movesLimit": 20,
                                 "randomSeed": 0, "numberOfColors": 6})");
  Value tiles, traffic;
  for (int y = 0; y < 9; ++y) {
    Value tileRow, trafficRow;
    for (int x = 0; x < 9; ++x) {
      tileRow.push(Value::list({20000}));
      trafficRow.push(Value::list({0, 1}));
    }
    tiles.push(tileRow);
    traffic.push(trafficRow);
  }
  object.set("tileMap", tiles);
  object.set("trafficMap", traffic);
  const Value changes = Json::parse(keys);
  EXPECT_TRUE(changes.isMap()) << keys;
  for (const Value::Entry& entry : changes.entries())
    object.set(entry.key, entry.value);
  return object;
}

struct LevelConfigTest : testing::Test {
  Match3EventDispatcher bus;
  MessageLog log{bus};

  std::unique_ptr<LevelConfig> read(std::string_view keys) { return readObject(levelObject(keys)); }
  std::unique_ptr<LevelConfig> readObject(const Value& object) {
    log.errors.clear();
    return LevelConfigFactory::createFromObject(object, bus);
  }
};

TEST_F(LevelConfigTest, ReportsEveryBadValueAndGoesOn) {
  const Value map =
      Json::parse(R"({"seven": 7, "text": "7", "half": -5.5, "large": 2147483648, "word": "many",
      "mixed": " 12a", "yes": "TRUE", "no": 0, "two": 2, "list": [3, 4], "commas": "3,4", "nothing": null})");
  const VerifyingKeyType keys(map, bus);
  struct Case {
    std::string_view key;
    int expected;
    std::size_t messages;
  };
  for (const Case& c : std::initializer_list<Case>{{"seven", 7, 0},
                                                   {"text", 7, 0},
                                                   {"half", -5, 1},
                                                   {"large", -2147483647 - 1, 2},
                                                   {"word", 0, 4},
                                                   {"mixed", 12, 0},
                                                   {"list", 3, 0},
                                                   {"nothing", 0, 3}}) {
    log.errors.clear();
    EXPECT_EQ(keys.getAsInt(c.key), c.expected) << c.key;
    EXPECT_EQ(log.errors.size(), c.messages) << c.key;
  }
  log.errors.clear();
  EXPECT_TRUE(keys.getAsBool("yes"));
  EXPECT_FALSE(keys.getAsBool("no"));
  EXPECT_EQ(keys.getAsNumber("missing", 1.5), 1.5);
  EXPECT_TRUE(log.errors.empty());
  EXPECT_FALSE(keys.getAsBool("two"));
  EXPECT_TRUE(keys.getAsArray("commas").isMissing());
  EXPECT_TRUE(keys.getAsArray("missing").isMissing());
  EXPECT_THAT(
      log.errors,
      ElementsAre("Trying to get a boolean that has invalid format (must be 'true', 'false', '0' or "
                  "'1'): two",
                  "The field is not an array. String to array has not been implemented yet: commas",
                  "Trying to get a non existing array: missing",
                  "The field is not an array. String to array has not been implemented yet: missing"));
}

TEST_F(LevelConfigTest, FillsInWhatALevelDoesNotSay) {
  const auto config = read("{}");
  ASSERT_TRUE(config);
  EXPECT_THAT(log.errors, ElementsAre());
  EXPECT_EQ(config->spawnPoints.size(), 9u);
  EXPECT_EQ(config->spawnPoints[8].coordinate, (FieldCoord{8, 0}));
  EXPECT_THAT(config->cameraTargets, ElementsAre(FieldCoord{4, 4}));
  EXPECT_EQ(config->levelVariant.scoreTargets, (std::array{10000, 20000, 30000}));
  EXPECT_EQ(config->levelVariant.collectorTargets.size(), 3u);
  EXPECT_EQ(config->levelVariant.collectorTargets[0].code, 10007);
  EXPECT_EQ(config->repeatNumberForHelp, 15);
}

TEST_F(LevelConfigTest, ReadsTheGoalOfEachType) {
  EXPECT_EQ(
      read(R"({"collectorTargets": [{"code": 10005, "count": 12}]})")->levelVariant.collectorTargets[0].count,
      12);
  EXPECT_EQ(read(R"({"collectorTargets": [{}, {}, {}, {}]})")->levelVariant.collectorTargets.size(), 4u);

  EXPECT_EQ(read(R"({"starPoints": [5000, 8000]})")->levelVariant.scoreTargets,
            (std::array{5000, 8000, 2147483647}));

  auto config =
      read(R"({"levelType": "battle", "leftTargets": [10001, 99, 10002], "rightTargets": [5, 10004]})");
  EXPECT_EQ(config->levelVariant.leftTargets, (std::array{10001, 0}));
  EXPECT_EQ(config->levelVariant.rightTargets, (std::array{0, 10004}));
  EXPECT_EQ(config->levelVariant.targetCount, 0);

  config = read(R"({"levelType": "find_hidden"})");
  EXPECT_EQ(config->levelVariant.preferredNumberOfRabbits, 0);
  EXPECT_EQ(config->levelVariant.preferredNumberOfFireFlies, 20);
  EXPECT_EQ(log.errors.size(), 3u);

  config = read(R"({"levelType": "cross_line", "floodedLayers": [[[1, 2], [3, 2]], [], [[1, 2], [1, 2]]],
      "saveBubble": [{"id": 1, "saveLine": [{"x": 0, "y": 0, "normalX": 1},
                                            {"x": 3, "y": 0, "normalX": 0, "normalY": -1}]}]})");
  EXPECT_THAT(log.errors, ElementsAre("The manual lemonade fill y is empty!"));
  const LevelVariantsConfig& goal = config->levelVariant;
  ASSERT_EQ(goal.potion.manualFillRows.size(), 3u);
  EXPECT_THAT(goal.potion.manualFillRows[0].coordinates, ElementsAre(FieldCoord{1, 2}, FieldCoord{3, 2}));
  EXPECT_TRUE(goal.potion.manualFillRows[2].coordinates.empty());
  EXPECT_THAT(goal.saveBubble[0].saveLineSegment, ElementsAre(FieldCoord{3, 0, 0, -1}));
}

TEST_F(LevelConfigTest, LinksPipesAndNumbersTubes) {
  auto config = read(R"({
      "pipes": [{"id": 1, "linkId": "2", "coord": [2, 8], "normal": [0, -1]},
                {"id": 2, "linkId": "1", "coord": [6, 0], "normal": [0, 1]}],
      "pipeSegments": [{"id": 7, "pipeAId": 1, "pipeBId": 2, "coord": [[2, 8], [3, 8], [20, 8]]},
                       {"pipeAId": 1, "pipeBId": 2, "coord": []}]})");
  ASSERT_TRUE(config);
  const LevelConfig copy = *config;  // such as a level's shadow plays, which may live longer
  config.reset();
  EXPECT_EQ(copy.portals[0].connection, (FieldCoord{6, 0}));
  EXPECT_EQ(copy.portals[1].connection, (FieldCoord{2, 8}));
  EXPECT_EQ(copy.portalTubes[0].segments.size(), 2u);
  EXPECT_EQ(copy.portalTubes[1].id, 8);
  EXPECT_EQ(copy.portalTubes[1].portalB->coordinate, (FieldCoord{6, 0}));
  EXPECT_THAT(log.errors, ElementsAre("The level has a tube off the board"));
}

TEST_F(LevelConfigTest, ConfiguresSpawnPointsByTheirFactory) {
  auto config = read(R"({
      "factoriesMap": [{"factoryId": 5, "coord": [1, 0]}, {"factoryId": 5, "coord": [3, 0]}],
      "factories": [{"id": 5, "normal": [0, 1], "colors": [10003, 10001, 7], "products": [20052, 20001]}]})");
  ASSERT_TRUE(config);
  for (const SpawnPointData& point : config->spawnPoints) {
    EXPECT_THAT(point.colors, ElementsAre(ItemColor::ORANGE, ItemColor::CYAN));
    EXPECT_THAT(point.ammunition, ElementsAre(ObjectType::HORIZONTAL, ObjectType::BOMB));
  }
  EXPECT_EQ(log.errors.size(), 1u);

  config = read(R"({"factories": [{"id": 1, "normal": [1, 0]}, {"id": 2, "normal": [0, -1]}]})");
  EXPECT_EQ(config->spawnPoints[8].normal->x, 1);
}

TEST_F(LevelConfigTest, ReadsContracts) {
  const auto config = read(R"({"levelType": "collect_container", "floodedLayers": [], "contracts": [
      {"product": 20004, "duration": 3, "min": 1, "max": 2},
      {"product": 20007, "duration": 9, "min": 9, "max": 9},
      {"product": 20007, "duration": 2, "min": 1, "max": 4},
      {"product": 20001, "duration": 5, "startValue": -2}, {"product": 20201, "duration": 5}, {"product": 1}]})");
  EXPECT_EQ(config->levelVariant.potion.maxNumPotionOnScreen, 2);
  EXPECT_EQ(config->stoneSpawnRate, 2);
  EXPECT_EQ(config->maxNumStoneOnScreen, 4);
  ASSERT_EQ(config->specialItemsAmmunitionData.size(), 1u);
  EXPECT_EQ(config->specialItemsAmmunitionData[0].ammunitionType, ObjectType::BOMB);
  EXPECT_EQ(config->specialItemsAmmunitionData[0].amountPerSpawn, 0);
  EXPECT_EQ(config->specialItemsAmmunitionData[0].initialSpawnIntervalCounterValue, -2);
  EXPECT_EQ(log.errors.size(), 2u);
}

TEST_F(LevelConfigTest, PotionsMayNeverComeByThemselves) {
  const auto config = read(R"({"levelType": "collect_container", "floodedLayers": [], "contracts": [
      {"product": 20004, "duration": -1, "min": 1, "max": 2}]})");
  EXPECT_EQ(config->levelVariant.potion.spawnPotionAfterNumSwitches, -1);
}

TEST_F(LevelConfigTest, RefusesWhatCannotBePlayed) {
  struct Case {
    std::string_view keys, reason;
  };
  for (
      const Case& c : std::initializer_list<Case>{
          {R"({"levelType": "Battle"})", "it has no goal"},
          {R"({"levelType": null})", "it has no goal"},
          {R"({"numberOfColors": 9})", "it needs 1 to 8 colours"},
          {R"({"tileMap": []})", "it has no board"},
          {R"({"tileMap": "20000"})", "it has no board"},
          {R"({"tileMap": [[]]})", "it has no board"},
          {R"({"trafficMap": [[[0, 1]]]})", "its traffic map is smaller than its board"},
          {R"({"pipes": [{"id": "1", "linkId": "2", "coord": [2, 8], "normal": [0, -1]}]})",
           "pipe 1 leads nowhere"},
          {R"({"pipes": [{"id": "1", "linkId": "2", "coord": [2, 8], "normal": [0, -1]},
                          {"id": "2", "linkId": "1", "coord": [2, 9], "normal": [0, -1]}]})",
           "pipe 2 is off the board"},
          {R"({"pipeSegments": [{"coord": [], "pipeAId": "1", "pipeBId": "2"}]})", "tube 1 has no pipes"},
          {R"({"factoriesMap": [{"factoryId": 3, "coord": [0, 0]}]})", "spawn point 3 has no direction"},
          {R"({"factoriesMap": [{"factoryId": 1, "coord": [-1, 0]}], "factories": [{"id": 1, "normal": [0, 1]}]})",
           "spawn point 1 is off the board"}}) {
    EXPECT_FALSE(read(c.keys)) << c.keys;
    ASSERT_FALSE(log.errors.empty()) << c.keys;
    EXPECT_EQ(log.errors.back(), "The level cannot be played: " + std::string(c.reason));
  }
  EXPECT_FALSE(readObject(Value()));

  Value row;
  for (int x = 0; x < 456; ++x)
    row.push(Value::list());
  Value tall = levelObject();
  tall.set("tileMap", Value::list({row}));
  EXPECT_FALSE(readObject(tall));
}

TEST_F(LevelConfigTest, LeavesOutWhatDoesNotFit) {
  const auto config = read(R"({"tileMap": [[[20000], [30402, 32102], [30402]], [[20000]], [[], [], [], []]],
                               "cameraPoints": [[2, 3], [90, 4]], "factoriesMap": []})");
  ASSERT_TRUE(config);
  EXPECT_EQ(config->sizeX(), 3);
  EXPECT_EQ(config->sizeY(), 3);
  EXPECT_THAT(config->tileMap[0][1], ElementsAre(30402, 32102));
  EXPECT_TRUE(config->tileMap[0][2].empty());
  EXPECT_TRUE(config->tileMap[1][2].empty());
  EXPECT_THAT(config->cameraTargets, ElementsAre(FieldCoord{2, 3}));
  EXPECT_EQ(log.errors.size(), 4u);
}

TEST_F(LevelConfigTest, DecodesTheTileMap) {
  auto config = read(R"({"factoriesMap": [], "tileMap": [[
      [20001, 20000, 10005, 10002], [10003], [40000, 20000], [30102, 32101, 35112, 40200, 20050, 1]]]})");
  ASSERT_TRUE(config);
  const GameFieldData data(*config, LevelInfo());
  EXPECT_EQ(data.tile(0, 0).drop, ObjectType::DEFAULT);
  EXPECT_EQ(data.tile(0, 0).color, ItemColor::YELLOW);
  EXPECT_EQ(data.tile(1, 0).drop, ObjectType::NONE);
  EXPECT_TRUE(data.tile(2, 0).close);
  EXPECT_TRUE(data.tile(3, 0).flooded);
  EXPECT_THAT(data.tile(3, 0).blockers, ElementsAre(ObjectType::CLOUD_2, ObjectType::ICE_1));
}

TEST_F(LevelConfigTest, FindsTheCommonColorsOfSpawnPoints) {
  using enum ItemColor;
  LevelConfig config;
  const auto common = [&config](std::initializer_list<std::vector<ItemColor>> lists) {
    config.spawnPoints.clear();
    for (const auto& colors : lists)
      config.spawnPoints.emplace_back().colors = colors;
    return GameFieldData(config, LevelInfo()).spawnPointColors;
  };
  EXPECT_THAT(common({{RED, GREEN}, {}, {GREEN, BLUE}}), ElementsAre(GREEN));
  EXPECT_THAT(common({{RED}, {BLUE}, {GREEN}}), ElementsAre(GREEN));
}

TEST_F(LevelConfigTest, HelpsAPlayerWhoIsStuck) {
  const auto helps = [](std::string_view info) {
    return GameFieldData(LevelConfig(), LevelInfo(Json::parse(info))).isLoser;
  };
  EXPECT_TRUE(helps(R"({"usePlayerHelp": true, "lastLevel": true, "repeat": 15})"));
  EXPECT_FALSE(helps(R"({"usePlayerHelp": true, "lastLevel": true, "repeat": 14})"));
  EXPECT_FALSE(helps(R"({"usePlayerHelp": true, "lastLevel": true, "repeat": 90, "complete": 1})"));
  EXPECT_FALSE(helps(R"({"usePlayerHelp": true, "repeat": 15})"));
}

}  // namespace
}  // namespace ravelo
