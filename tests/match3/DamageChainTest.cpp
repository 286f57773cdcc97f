#include <gtest/gtest.h>

#include <string>

#include "match3/LevelFixture.h"
#include "match3/damage/DamageChain.h"
#include "match3/fireflies/FireFlyManager.h"

namespace ravelo {
namespace {

using enum ObjectType;

// Hits single objects of a level at rest; nothing falls.
struct DamageChainTest : testing::Test {
  LevelFixture game{{"RGOGRG", "GOGRGO", "ORRRGR", "GOGOGO", "RGOGRG"}};
  ActionRun run;

  void start() {
    game.start();
    chain().setLogicalData(run);
  }
  DamageChain& chain() { return game.level->damage(); }
  BaseModel& at(int x, int y) { return *game.field().getOnTop(x, y); }
  // As the matcher does: all cells are claimed before the first hit.
  StepRef hit(std::vector<BaseModel*> targets) {
    claim(targets);
    const StepRef step = game.level->steps().makeStep();
    chain().makeDamageForTargets(targets, *step);
    return step;
  }
  void claim(const std::vector<BaseModel*>& targets) {
    for (const BaseModel* target : targets)
      chain().damagePull.setDamageTo(game.field().getCell(target->coord())->index);
  }
  // "x,y:type>what it becomes=points" of each destroy record.
  static std::string hits(const StepRef& step) {
    std::string text;
    for (const ActionData& record : step->records()) {
      if (record.key != DropActionType::DESTROY) continue;
      text += std::to_string(record.toX) + "," + std::to_string(record.toY) + ":" +
              std::string(nameOf(record.target.type));
      if (record.nextType != NONE) text += ">" + std::string(nameOf(record.nextType));
      if (record.score) text += "=" + std::to_string(record.score);
      text += " ";
    }
    return text;
  }
};

// A block beside the first drop also lies in the way of the stripe: it is hit once, by the splash.
TEST_F(DamageChainTest, GoesDeepFirstAndHitsACellOnce) {
  game.put(0, 2, ICE_BLOCK_2);
  game.put(2, 2, HORIZONTAL);
  game.put(3, 1, ICE_BLOCK_1);
  start();
  EXPECT_EQ(hits(hit({&at(1, 2), &at(2, 2), &at(3, 2)})),
            "1,2:default 0,2:ice_block_2>ice_block_1 2,2:horizontal=120 4,2:default 5,2:default 3,2:default "
            "3,1:ice_block_1=20 ");
  chain().endStep();
  EXPECT_EQ(hits(hit({&at(0, 2)})), "0,2:ice_block_1 ") << "the next step may hit it again";
}

TEST_F(DamageChainTest, BombsBlowTwice) {
  game.put(0, 0, BOMB);
  start();
  EXPECT_EQ(hits(hit({&at(0, 0)})), "0,0:bomb>charged_bomb=180 1,0:default 0,1:default 1,1:default ");
  EXPECT_EQ(at(0, 0).type, CHARGED_BOMB);
  EXPECT_TRUE(chain().hasActivatedBombs());
  chain().endStep();
  chain().activateSecondBombBlow();
  ASSERT_EQ(run.size(), 1u);
  EXPECT_EQ(hits(run[0]), "0,0:charged_bomb ");
  EXPECT_EQ(game.drop(0, 0), nullptr);
  EXPECT_FALSE(chain().hasActivatedBombs());
}

// Each of its cells that a blast reaches costs it a life, and after the last one it is left alone.
TEST_F(DamageChainTest, LargeBlockersAreHitOnceForEachCell) {
  game.put(1, 1, COLLECTOR_3);
  game.put(3, 2, BOMB);
  start();
  hit({&at(3, 2)});
  EXPECT_EQ(at(1, 1).type, COLLECTOR_1);
  chain().endStep();
  game.field().transformDrop(*game.drop(3, 2), BOMB);
  const std::string text = hits(hit({game.drop(3, 2)}));
  EXPECT_NE(text.find("1,1:collector_1"), std::string::npos);
  EXPECT_EQ(text.find("1,1:collector_1"), text.rfind("1,1:collector_1"));
  EXPECT_TRUE(game.cell(2, 2).blockers.empty());
}

TEST_F(DamageChainTest, DoubleDamageTakesAllLivesAndDoesNotSplash) {
  game.put(0, 1, ICE_BLOCK_3);
  game.put(1, 0, CLOUD_3);
  game.put(2, 0, ICE_2);
  start();
  const std::vector<BaseModel*> targets{&at(0, 0), &at(1, 0), game.cell(2, 0).getBlockerOnTop()};
  claim(targets);
  chain().massDestroyTargets(targets, true);
  ASSERT_EQ(run.size(), 1u);
  EXPECT_EQ(hits(run[0]), "0,0:default 1,0:cloud_3 2,0:ice_2>ice_1 ");
  EXPECT_EQ(at(0, 1).type, ICE_BLOCK_3);
  chain().massDestroyTargets({});
  EXPECT_EQ(run.size(), 1u);
}

TEST_F(DamageChainTest, TimedDropsGoOffOneByOne) {
  game.put(1, 3, ICE_BLOCK_2);
  start();
  game.field().transformDrop(*game.drop(1, 2), VERTICAL, ItemColor::NONE, 2);
  game.field().transformDrop(*game.drop(3, 4), DEFAULT, ItemColor::NONE, 1);
  const char* const expected[] = {
      "3,4:timed_default ",
      "1,2:timed_vertical=180 1,0:default 1,1:default 1,3:ice_block_2>ice_block_1 1,4:default ", ""};
  for (const char* hitsOfStep : expected) {
    const StepRef step = game.level->steps().makeStep();
    chain().activateTimedInStep(*step);
    chain().endStep();
    EXPECT_EQ(hits(step), hitsOfStep);
  }
}

TEST_F(DamageChainTest, BoostersHitWhatTheyPointAt) {
  game.put(0, 0, CLOUD_2);
  game.put(2, 2, ANTI_MOVE);
  start();
  chain().useBooster(0, 0, BoosterType::NONE);
  EXPECT_TRUE(run.empty());
  chain().useBooster(0, 0, BoosterType::PICK);
  chain().useBooster(1, 2, BoosterType::COLOR_BOMB);
  ASSERT_EQ(run.size(), 4u);
  EXPECT_EQ(run[0]->records()[0].booster, BoosterType::PICK);
  EXPECT_EQ(hits(run[1]), "0,0:cloud_2>cloud_1 ");
  EXPECT_EQ(run[2]->records()[0].score, 8 * 60) << "eight red drops, and a lock that gives nothing";
  EXPECT_EQ(hits(run[3]),
            "4,0:default 3,1:default 1,2:default 2,2:default 2,2:anti_move 3,2:default 5,2:default "
            "0,4:default 4,4:default ");
}

// Where the step has hit already a fire-fly does no damage, but what feels matches beside it does.
TEST_F(DamageChainTest, FireFliesSplashLikeMatches) {
  game.put(0, 0, FLY);
  start();
  hit({&at(0, 0)});
  StepRef step = game.level->steps().makeStep();
  game.level->fireFlyManager().tick(*step);
  ASSERT_EQ(step->records().size(), 1u);
  ASSERT_EQ(step->records()[0].key, DropActionType::FIRE_FLY_MOVE);
  const FieldCoord to{step->records()[0].toX, step->records()[0].toY};
  BlockerModel& cloud = game.level->models().createBlocker(CLOUD_2);
  game.field().setBlockerToCell(to.x > 0 ? to.x - 1 : to.x + 1, to.y, cloud);

  for (int i = 0; i < 20 && (step->isEmpty() || step->records()[0].key != DropActionType::FIRE_FLY_DIVE);
       ++i) {
    chain().endStep();
    claim({&at(to.x, to.y)});
    step = game.level->steps().makeStep();
    chain().fireFlyAttack(*step);
    if (step->isEmpty()) game.level->fireFlyManager().tick(*step);
  }
  ASSERT_EQ(step->records()[0].key, DropActionType::FIRE_FLY_DIVE);
  EXPECT_TRUE(step->records()[0].targets().empty());
  EXPECT_EQ(step->records().size(), 2u);
  EXPECT_EQ(cloud.type, CLOUD_1);
}

}  // namespace
}  // namespace ravelo
