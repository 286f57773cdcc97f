#include <gtest/gtest.h>

#include "match3/LevelFixture.h"
#include "match3/board/CameraModel.h"

namespace ravelo {
namespace {

constexpr int MIST = 40200;

// Nine columns and as many rows as asked for, with three windows one below the other.
LevelFixture tallLevel(LevelType type, std::size_t height) {
  LevelFixture game(std::vector<std::string_view>(height, "........."));
  game.setType(type);
  const int last = static_cast<int>(height) - 5;
  game.config->cameraTargets = {{4, 4}, {4, 12}, {4, last}};
  return game;
}

FieldCoord target(const LevelFixture& game) {
  return game.level->camera().getCurrentCameraTarget();
}

TEST(CameraModelTest, FollowsTheDropThatIsLeastFar) {
  constexpr int NONE = 99;
  struct Case {
    std::vector<FieldCoord> drops;
    int mistFrom;
    int target;
  };
  const Case cases[] = {
      {{}, NONE, 4},
      {{{4, 6}}, NONE, 4},  // looks at (4, 8): as near to the first target as to the second
      {{{4, 7}}, NONE, 12},
      {{{0, 18}, {8, 10}}, NONE, 12},
      {{{4, 18}}, NONE, 20},
      {{{4, 17}}, 10, 12},  // rises in the mist
      {{{4, 15}}, 15, 20},  // caught at the edge of the mist
  };
  for (const LevelType type : {LevelType::CROSS_LINE, LevelType::COLLECT_CONTAINER}) {
    for (const Case& test : cases) {
      LevelFixture game = tallLevel(type, 25);
      for (int y = test.mistFrom; y < 25; ++y)
        for (int x = 0; x < 9; ++x)
          game.put(x, y, MIST);
      for (const FieldCoord& drop : test.drops)
        game.put(drop.x, drop.y, type == LevelType::CROSS_LINE ? ObjectType::BUBBLE : ObjectType::CONTAINER);
      game.start();
      const StepRef step = game.level->steps().makeStep();
      game.level->camera().makeMove(*step);
      EXPECT_EQ(target(game).y, test.target) << (&test - cases);
      EXPECT_EQ(step->isEmpty(), test.target == 4);
      EXPECT_EQ(game.field().activeBoardArea.topLeft.y, test.target - 4);
    }
  }
}

// In each window one match lies ready that spreads dust over the last open cells.
TEST(CameraModelTest, LeadsThroughATallLevelFromTheFirstToTheLastTarget) {
  LevelFixture game = tallLevel(LevelType::SPREAD_ALL, 20);
  constexpr int MATCHES[] = {4, 12, 17};
  for (int y = 0; y < 20; ++y)
    for (int x = 0; x < 9; ++x)
      if (std::find(std::begin(MATCHES), std::end(MATCHES), y) == std::end(MATCHES) || x == 0 || x > 2)
        game.put(x, y, ObjectType::DUST);
  for (const int y : MATCHES)
    for (const int x : {0, 1, 2, 3})
      game.put(x, y, x == 2 ? 10005 : 10007);
  game.start();
  game.settle();
  for (const int y : MATCHES) {
    EXPECT_FALSE(game.level->gameMode().isWin());
    EXPECT_TRUE(game.field().activeBoardArea.isCoordinateActive(0, y));
    ASSERT_TRUE(game.swap(2, y, 3, y));
  }
  EXPECT_EQ(target(game).y, 15);
  EXPECT_TRUE(game.level->gameMode().isWin());
  EXPECT_TRUE(game.level->endGame().isGameFinished());
}

TEST(CameraModelTest, ClearsTheIceBeforeItLeavesItBehind) {
  LevelFixture game = tallLevel(LevelType::GET_STUCK, 20);
  game.put(2, 3, ObjectType::ICE_BLOCK_5);
  game.put(5, 3, ObjectType::ICE_BLOCK_1);
  game.put(5, 6, ObjectType::ICE_BLOCK_2);
  game.put(4, 10, ObjectType::ICE_BLOCK_2);  // below the window
  game.put(4, 15, ObjectType::STUCK);
  game.put(4, 15, ObjectType::ICE_BLOCK_1);
  game.start();
  game.level->beginMoveLifeCycle();
  EXPECT_EQ(target(game).y, 12);
  EXPECT_TRUE(game.cell(2, 3).blockers.empty());
  EXPECT_TRUE(game.cell(5, 6).blockers.empty());
  EXPECT_FALSE(game.cell(4, 10).blockers.empty());
  int stepsWithIce = 0;
  for (const StepRef& step : game.steps)
    stepsWithIce += std::any_of(step->records().begin(), step->records().end(), [](const ActionData& record) {
      return record.type == ObjectType::ICE_BLOCK;
    });
  EXPECT_EQ(stepsWithIce, 2);
}

}  // namespace
}  // namespace ravelo
