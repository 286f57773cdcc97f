#include <gtest/gtest.h>

#include "match3/LevelFixture.h"
#include "match3/fireflies/FireFlyManager.h"
#include "match3/fireflies/FireFlyTargetCalculator.h"

namespace ravelo {
namespace {

using enum ObjectType;

const std::vector<std::string_view> BOARD{"COGRPCOGR", "GRPCOGRPC", "COGRPCOGR", "GRPCOGRPC", "COGRPCOGR",
                                          "GRPCOGRPC", "COGRPCOGR", "GRPCOGRPC", "COGRPCOGR"};

TEST(FireFlyData, FliesTwoStepsForEachCell) {
  const auto way = [](FieldCoord from, FieldCoord to) {
    FireFlyData fly;
    fly.x = from.x;
    fly.y = from.y;
    fly.flyTo(to);
    std::string cells;
    while (fly.step > 0) {
      fly.nextStep();
      cells += std::to_string(fly.x) + std::to_string(fly.y) + ' ';
    }
    return cells;
  };
  EXPECT_EQ(way({0, 0}, {3, 1}), "10 10 21 21 31 31 ");  // halves go toward the larger number
  EXPECT_EQ(way({2, 5}, {2, 1}), "25 24 24 23 23 22 22 21 ");
  EXPECT_EQ(way({4, 4}, {4, 4}), "");
}

struct FireFlyTest : testing::Test {
  LevelFixture game{BOARD};

  FireFlyManager& fleet() { return game.level->fireFlyManager(); }
  std::vector<ActionData> tick() {
    const StepRef step = game.level->steps().makeStep();
    fleet().tick(*step);
    return {step->records().begin(), step->records().end()};
  }
  FieldCoord target(std::initializer_list<FieldCoord> exclude) {
    CellSet excluded(81);
    for (const FieldCoord coord : exclude)
      excluded.add(game.field().getCell(coord)->index);
    return game.level->fireFly().calculateTargetForFireFly({4, 4}, excluded)->getCoordinate();
  }
};

TEST_F(FireFlyTest, DrawsAmongEqualCells) {
  game.setType(LevelType::ON_SCORE);
  game.start();
  EXPECT_EQ(target({{4, 4}}), (FieldCoord{8, 1}));
  EXPECT_EQ(target({{4, 4}, {8, 1}}), (FieldCoord{5, 8}));
}

TEST_F(FireFlyTest, PrefersWhatTheGoalNeeds) {
  game.put(7, 7, CLOUD_1);
  game.config->levelVariant.collectorTargets = {{10002, 5}};
  game.start();
  EXPECT_EQ(target({}), (FieldCoord{7, 7}));
  game.field().transformDrop(*game.drop(3, 0), NONE, ItemColor::YELLOW);
  EXPECT_EQ(target({}), (FieldCoord{3, 0}));
}

TEST_F(FireFlyTest, FindsNothingOnABoardOfBubbles) {
  LevelFixture bubbles({"##", "##"});
  bubbles.put(1, 1, BUBBLE);
  bubbles.config->tileMap[1][1].erase(bubbles.config->tileMap[1][1].begin());
  bubbles.start();
  bubbles.level->fireFlyManager().takeOff({0, 0}, DEFAULT, ItemColor::RED, false);
  const StepRef step = bubbles.level->steps().makeStep();
  bubbles.level->fireFlyManager().tick(*step);
  EXPECT_TRUE(step->isEmpty());
}

TEST_F(FireFlyTest, EachOfAFleetHasATargetOfItsOwn) {
  game.config->levelVariant.collectorTargets = {{10002, 5}};
  game.start();
  game.field().transformDrop(*game.drop(4, 0), NONE, ItemColor::YELLOW);
  for (int i = 0; i < 3; ++i)
    fleet().takeOff({4, 4}, BOMB, ItemColor::RED, i == 1);
  const std::vector<ActionData> moves = tick();
  ASSERT_EQ(moves.size(), 3u);
  EXPECT_TRUE(moves[0].toX == 4 && moves[0].toY == 0 && moves[0].step == 8);
  EXPECT_TRUE(!moves[0].dust && moves[1].dust);
  EXPECT_NE(moves[0].id, moves[1].id);
  EXPECT_FALSE(moves[1].toX == moves[2].toX && moves[1].toY == moves[2].toY);
  EXPECT_FALSE(fleet().getNextDiver());

  int divers = 0;
  for (int i = 0; i < 16; ++i) {
    fleet().moveToDive();
    while (const auto diver = fleet().getNextDiver()) {
      EXPECT_TRUE(diver->x == diver->toX && diver->y == diver->toY);
      ++divers;
    }
    tick();
  }
  EXPECT_EQ(divers, 3);
  EXPECT_TRUE(tick().empty());
}

TEST_F(FireFlyTest, FollowsAGoalDrop) {
  game.config->levelVariant.collectorTargets = {{10002, 5}};
  game.start();
  game.field().transformDrop(*game.drop(4, 0), NONE, ItemColor::YELLOW);
  fleet().takeOff({4, 4}, DEFAULT, ItemColor::RED, false);
  for (int i = 0; i < 4; ++i)
    tick();
  game.field().swap(game.cell(4, 0), game.cell(4, 1));
  fleet().trackMarkedTargets();
  const std::vector<ActionData> moves = tick();
  ASSERT_EQ(moves.size(), 1u);
  EXPECT_TRUE(moves[0].fromX == 4 && moves[0].fromY == 2);
  EXPECT_TRUE(moves[0].toX == 4 && moves[0].toY == 1 && moves[0].step == 2);
}

TEST_F(FireFlyTest, ABoxSendsOneAStep) {
  game.start();
  fleet().addSprayer({{0, 0}, {1, 0}, {0, 1}});
  std::vector<std::size_t> flying;
  for (int i = 0; i < 3; ++i)
    flying.push_back(tick().size());
  EXPECT_EQ(flying, (std::vector<std::size_t>{1, 2, 3}));
}

}  // namespace
}  // namespace ravelo
