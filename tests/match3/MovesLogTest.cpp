#include <gtest/gtest.h>

#include "base/Amf3.h"
#include "base/Base64.h"
#include "base/Json.h"
#include "base/Lzma.h"
#include "match3/LevelFixture.h"
#include "match3/log/MovesReplay.h"

namespace ravelo {
namespace {

TEST(MovesLog, TellsALevelAgain) {
  LevelFixture game({"RRGO", "OORC", "CGOG"});
  game.info.levelData = Value::map({{"level", 12}, {"tileMap", Value::list({Value::list({20000, 10005})})}});
  game.info.level = 12;
  game.info.version = "1.2";
  game.info.complete = true;
  game.start(3000000000u);
  EXPECT_TRUE(game.swap(2, 0, 2, 1));
  EXPECT_FALSE(game.swap(0, 2, 0, 1));
  const FieldCoord from{3, 2};
  game.movesLog.pushBooster("gb_pick", {1, 2});
  game.movesLog.pushBooster("gb_swap", {3, 1}, &from);
  game.info.levelData.set("level", 13);  // the log keeps the level as it was

  const Value log = game.movesLog.levelLog();
  EXPECT_EQ(Json::write(log["actions"][0]), R"({"action":"swap","from":[2,0],"to":[2,1]})");
  EXPECT_EQ(Json::write(log["actions"][2]), R"({"action":"booster","type":"gb_pick","to":[1,2]})");
  EXPECT_EQ(Json::write(log["actions"][3]),
            R"({"action":"booster","type":"gb_swap","from":[3,2],"to":[3,1]})");
  EXPECT_EQ(log["randomSeed"].toNumber(), 3000000000.0);
  EXPECT_EQ(log["complete"], Value(1));
  EXPECT_EQ(log["lastLevel"], Value(0));
  EXPECT_TRUE(log["dominantColors"].isNull());
  EXPECT_EQ(MovesLog::unpackLevelData(log["levelData"].toText())["level"].toInt(), 12);
  EXPECT_EQ(game.log.others[0], "MovesLog: Action #1");
  EXPECT_EQ(game.log.others[1], "MovesLog: Swap from [2,0] to [2,1]");
  EXPECT_EQ(game.log.others.back(), "MovesLog: Use Booster gb_swap to [3,1]");

  game.movesLog.runLog(log);
  int played = 0;
  for (; game.movesLog.hasNextActionInRunLog(); ++played)
    EXPECT_FALSE(game.movesLog.nextActionFromRunLog().isMissing());
  EXPECT_EQ(played, 4);
}

TEST(MovesLog, IsEnoughToPlayTheSameGame) {
  const std::vector<std::string_view> board(9, ".........");
  LevelFixture first(board), again(board);
  first.start(77);
  SeededRand player(1);
  while (first.level->gameMode().steps() < 30)
    ASSERT_TRUE(first.playAnyMove(player));

  const Value log = first.movesLog.levelLog();
  again.start(log["randomSeed"].toUint());
  again.movesLog.runLog(log);
  while (again.movesLog.hasNextActionInRunLog()) {
    const Value move = again.movesLog.nextActionFromRunLog();
    again.swap(move["from"][0].toInt(), move["from"][1].toInt(), move["to"][0].toInt(),
               move["to"][1].toInt());
  }
  EXPECT_EQ(again.rows(), first.rows());
  EXPECT_EQ(again.level->gameMode().score(), first.level->gameMode().score());
}

// Logs come from people and from links.
TEST(MovesLog, WhatDoesNotFitTheBoardIsNotPlayed) {
  LevelFixture game({"RRG", "OOR", "CG#"});
  game.start(7);
  const auto board = game.rows();
  for (const char* entry : {
           R"({})",
           R"({"action":"swap"})",
           R"({"action":"swap","from":[0,0],"to":[2,0]})",
           R"({"action":"swap","from":[1,2],"to":[2,2]})",
           R"({"action":"swap","from":[-2147483648,0],"to":[2147483647,0]})",
           R"({"action":"booster","type":"gb_pick","to":[0,3]})",
           R"({"action":"booster","type":"gb_everything","to":[0,0]})",
           R"({"action":"booster","type":"gb_swap","to":[0,0]})",
           R"({"action":"booster","type":"gb_swap","from":[0,-1],"to":[0,0]})",
           R"({"action":"buy_moves","moves":99})",
       }) {
    EXPECT_FALSE(MovesReplay::play(*game.level, Json::parse(entry))) << entry;
    EXPECT_EQ(game.rows(), board);
  }
}

TEST(MovesLog, KeepsTheLastLevelsOfTheRun) {
  Match3EventDispatcher bus;
  MovesLog log(bus);
  log.pushMove({0, 0}, {0, 1});  // no level yet
  EXPECT_TRUE(log.levelLog().isNull());
  const LevelConfig config;
  for (int level = 1; level <= 60; ++level) {
    LevelInfo info;
    info.level = level;
    log.init(7, info, GameFieldData(config, info));
    log.pushMove({level, 0}, {0, 1});
  }
  const Value all = log.log()["levelsLog"];
  ASSERT_EQ(all.size(), 50u);
  EXPECT_EQ(all[0]["level"].toInt(), 11);
  EXPECT_EQ(all[49]["actions"].size(), 1u);
  EXPECT_EQ(all[49]["actions"][0]["from"][0].toInt(), 60);
}

TEST(MovesLog, RefusesLevelDataThatIsNotSound) {
  const auto pack = [](std::string_view content) { return Base64::encode(Lzma::compress(content)); };
  for (const std::string& packed :
       {std::string(), std::string("no level"), Base64::encode("nor this"), pack("\x0A"),
        MovesLog::packLevelData(Value(5)), pack(std::string(200u << 20 >> 2, '\0'))})
    EXPECT_TRUE(MovesLog::unpackLevelData(packed).isNull()) << packed.substr(0, 40);
}

}  // namespace
}  // namespace ravelo
