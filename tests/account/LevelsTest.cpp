#include "account/levels/Userlevels.h"
#include "account/player/FwUser.h"
#include "base/Json.h"
#include "engine/TestRun.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/level/GameModelConfig.h"
#include "engine/log/Debug.h"
#include "match3/actions/ActionEventProcessor.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelInfo.h"
#include "match3/log/MovesLog.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {

struct LevelsTest : TestRun {
  LevelsTest() {
    CommonVariables::Levels() = Json::parse(R"({
      "1": {"version": "003", "settings": {"protocolVersion": "1", "levelType": "collector",
            "collectorTargets": [{"code": 10001, "count": 50}], "movesLimit": 9, "randomSeed": 5,
            "numberOfColors": 5, "hardLevel": true,
            "tileMap": [[[10001], [10002], [10003]], [[10002], [10003], [10001]], [[10003], [10001], [10002]]],
            "trafficMap": [[[0, 1], [0, 1], [0, 1]], [[0, 1], [0, 1], [0, 1]], [[0, 1], [0, 1], [0, 1]]]}},
      "2": {"settings": "none"}})");
  }
};

TEST_F(LevelsTest, ResultsKeepTheBestAndCountUpToTheFirstWin) {
  FwUser::updateUser(Json::parse(R"({"UserLevels": []})"), Framework::user());  // as a new account has it
  Userlevels::startLevel(1);
  Userlevels::loseLevel(1, 1, 2, 3);
  Userlevels::startLevel(1);
  Userlevels::winLevel(1, 500, 3, 0, 1, 0);
  Userlevels::startLevel(1);
  Userlevels::winLevel(1, 400, 2, 1, 1, 1);
  EXPECT_EQ(Json::write(Framework::user().UserLevels.toValue()),
            R"({"1":{"idLevels":1,"complete":1,"score":500,"star":3,"repeat":3,"try_to_pass":2,"so_close":1,)"
            R"("used_boosters":3,"buyed_moves":3}})");
  const auto record = Userlevels::getLevelById(1);
  EXPECT_EQ(record.star, 3);
  EXPECT_EQ(record.version, "003");
  EXPECT_TRUE(record.hardLevel);
}

// Some servers write their numbers as text.
TEST_F(LevelsTest, ALevelThatWasLostIsStillToBeWon) {
  FwUser::updateUser(Json::parse(R"({"UserLevels": {"1": {"complete": "0", "try_to_pass": "2"}}})"),
                     Framework::user());
  Userlevels::startLevel(1);
  EXPECT_EQ(Userlevels::getLevelById(1).try_to_pass, 3);
}

TEST_F(LevelsTest, ALevelKnowsThePlayersAttempts) {
  Userlevels::startLevel(1);
  const auto info = Userlevels::getLevelInfo(1);
  ASSERT_TRUE(info);
  EXPECT_EQ(info->repeat, 1);
  EXPECT_EQ(info->version, "003");
  EXPECT_TRUE(info->lastLevel && info->useSeeds && info->hardLevel);
  EXPECT_EQ(Userlevels::lastLevelInfo(), info);
  for (const int missing : {2, 3}) {
    EXPECT_FALSE(Userlevels::getLevelInfo(missing));
    EXPECT_FALSE(Userlevels::getLevelConfig(missing));
  }
  EXPECT_NE(Debug::getAllLog().find("{No have info for level - 3}"), std::string::npos);
}

TEST_F(LevelsTest, ALevelThatHasEndedCanStillBeRead) {
  EXPECT_FALSE(GameModelConfig::field());
  auto config = Userlevels::getLevelConfig(1);
  ASSERT_TRUE(config) << Debug::getAllLog();
  GameModelConfig::strongRandomSeed() = 77;
  GameModelConfig::startLevel(std::move(config), *Userlevels::getLevelInfo(1)).init();
  EXPECT_TRUE(GameModelConfig::isLoaded());
  EXPECT_EQ(GameModelConfig::levelConfig()->randomSeed, 77U);
  EXPECT_EQ(GameModelConfig::sizeX(), 3);
  GameModelConfig::endLevel();
  EXPECT_FALSE(GameModelConfig::isLoaded() || GameModelConfig::levelConfig() ||
               GameModelConfig::moveHelper());
  EXPECT_TRUE(GameModelConfig::field() && GameModelConfig::gdata() && GameModelConfig::levelInfo());

  GameModelConfig::startLevel(Userlevels::getLevelConfig(1), *Userlevels::getLevelInfo(1)).init();
  EXPECT_EQ(GameModelConfig::movesLog().log()["levelsLog"].size(), 2U);
}

}  // namespace

}  // namespace ravelo
