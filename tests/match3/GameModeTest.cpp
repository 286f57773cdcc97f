#include <gtest/gtest.h>

#include <cmath>

#include "match3/LevelFixture.h"
#include "match3/modes/CollectorGameMode.h"

namespace ravelo {
namespace {

using enum ObjectType;

TEST(GameModeBase, CountsMovesScoreAndStars) {
  LevelFixture game({"...", "...", "..."});
  game.config->levelVariant.movesLimit = 1;
  game.start();
  GameModeBase& mode = game.level->gameMode();
  for (const auto& [points, stars] : {std::pair(9999, 0), {1, 1}, {10000, 2}, {50000, 3}}) {
    game.bus.dispatchEventWith(Match3EventType::ADD_SCORE, int{points});
    EXPECT_EQ(mode.stars(), stars);
  }
  EXPECT_EQ(mode.score(), 70000);

  const StepRef step = game.level->steps().makeStep();
  mode.onSuccessfulSwitch(*game.drop(0, 0), *game.drop(1, 0), *step);
  EXPECT_TRUE(mode.isLost());
  mode.addMoves(5);
  EXPECT_EQ(mode.movesLeft(), 5);
  EXPECT_EQ(mode.steps(), 1);
}

// A mode with a goal that it says by its kind alone.
struct GoalMode : GameModeBase {
  GoalMode(Match3Logic& level, ObjectType goal) : GameModeBase(level) {
    _targetsRootType = {goal};
    beginGame();
  }
  int remainCount() const override { return 1; }
  int startPoints() const { return _startTargetPoints; }
  void finish() { endGame(); }
};

TEST(GameModeBase, MeasuresTheWorkThatIsLeft) {
  LevelFixture game({"C..", "O..", "..."});
  game.put(0, 0, DUST);
  game.put(0, 0, ICE_2);
  game.put(0, 0, ANTI_MOVE);
  game.put(0, 1, STUCK);
  game.put(0, 1, ICE_BLOCK_2);
  game.config->soCloseTargetPercent = 0.5;
  game.start();
  EXPECT_EQ(GoalMode(*game.level, STUCK).startPoints(), 2);  // it cannot be hit itself
  GoalMode mode(*game.level, ICE);
  EXPECT_EQ(mode.startPoints(), 3);
  mode.finish();
  EXPECT_FALSE(mode.isSoClose());
  game.field().setStage(*game.cell(0, 0).getBlockerByType(ICE_2), 1);
  game.field().removeBlocker(*game.cell(0, 0).getBlockerByType(ANTI_MOVE));
  mode.finish();
  EXPECT_EQ(mode.targetValue(), 1);
  EXPECT_TRUE(mode.isSoClose());

  GoalMode nothing(*game.level, SAND);
  nothing.finish();
  EXPECT_TRUE(std::isnan(nothing.targetPercent()));
}

TEST(CollectorGameMode, CollectsColorsAndKinds) {
  LevelFixture game({"RR.", "K..", "..."});
  game.put(1, 0, BOMB);
  game.put(2, 0, COLOR_BOMB);
  game.config->levelVariant.collectorTargets = {{10005, 2}, {20001, 1}, {30101, 7}, {0, 0}, {10008, 0}};
  game.start();
  auto& mode = dynamic_cast<CollectorGameMode&>(game.level->gameMode());
  ASSERT_EQ(mode.currentTargets().size(), 3u);
  EXPECT_EQ(mode.currentTargets()[0].name(), "red");
  EXPECT_EQ(mode.currentTargets()[1].name(), "bomb");
  EXPECT_EQ(mode.targetCount(), 3);
  EXPECT_FALSE(mode.isTarget(*game.drop(0, 1)));  // none are wanted

  const StepRef step = game.level->steps().makeStep();
  mode.transformModel(*game.drop(0, 0), BOMB, ItemColor::RED, *step);
  mode.transformModel(*game.drop(1, 0), COLOR_BOMB, ItemColor::NONE, *step);  // its second blast is to come
  mode.collectModel(nullptr, *game.drop(1, 0), *step);
  EXPECT_EQ(step->records().size(), 2u);
  EXPECT_EQ(mode.weighFireFlyTarget(game.cell(1, 0)), 95);  // the first goal that fits
  EXPECT_EQ(mode.weighFireFlyTarget(game.cell(0, 0)), 95);
  ActionProcessor(*game.level).run(step);
  EXPECT_EQ(mode.currentCount(), 3);  // a red bomb counts twice
  EXPECT_TRUE(mode.isWin());
  ActionProcessor(*game.level).run(step);
  EXPECT_EQ(mode.currentCount(), 3);
}

}  // namespace
}  // namespace ravelo
