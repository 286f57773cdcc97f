#include <gtest/gtest.h>

#include "match3/LevelFixture.h"
#include "match3/matching/DropsComboData.h"
#include "match3/modes/BattleGameMode.h"

namespace ravelo {
namespace {

using enum ItemColor;
using Side = BattleGameMode::Side;

constexpr int RED_CODE = traits(RED).code, BLUE_CODE = traits(BLUE).code, GREEN_CODE = traits(GREEN).code;

struct BattleLevel : LevelFixture {
  BattleLevel(std::array<int, 2> left, std::array<int, 2> right, int target)
      : LevelFixture({"RBG", "YYP", "..."}) {
    setType(LevelType::BATTLE);
    config->levelVariant.leftTargets = left;
    config->levelVariant.rightTargets = right;
    config->levelVariant.targetCount = target;
    put(0, 1, ObjectType::BOMB);
    put(2, 2, ObjectType::STONE);
    start();
  }
  void collect(ItemColor color, int times) {
    for (int i = 0; i < times; ++i)
      bus.dispatchEventWith(Match3EventType::COLLECT_ITEM, CollectedObject{color, ObjectType::DEFAULT});
  }
  BattleGameMode& mode() const { return dynamic_cast<BattleGameMode&>(level->gameMode()); }
};

TEST(BattleGameMode, TheFirstSideToReachTheCountWins) {
  const struct {
    std::array<int, 2> left, right;
    std::vector<std::pair<ItemColor, int>> collected;
    int leftCount, rightCount;
    Side winner;
  } cases[] = {
      {{RED_CODE, BLUE_CODE},
       {GREEN_CODE, 0},
       {{GREEN, 4}, {RED, 2}, {BLUE, 3}, {GREEN, 9}},
       5,
       4,
       Side::LEFT},
      {{RED_CODE, 0}, {0, GREEN_CODE}, {{RED, 4}, {GREEN, 7}, {RED, 1}}, 4, 5, Side::RIGHT},
      {{RED_CODE, 0}, {RED_CODE, 0}, {{RED, 5}}, 5, 5, Side::LEFT},
      {{RED_CODE, RED_CODE}, {GREEN_CODE, 0}, {{RED, 2}}, 4, 0, Side::NONE},  // counts twice
      {{RED_CODE, RED_CODE}, {GREEN_CODE, 0}, {{RED, 3}}, 5, 0, Side::LEFT},
  };
  for (const auto& test : cases) {
    BattleLevel game(test.left, test.right, 5);
    for (const auto& [color, times] : test.collected)
      game.collect(color, times);
    EXPECT_EQ(game.mode().leftCurrentCount(), test.leftCount) << (&test - cases);
    EXPECT_EQ(game.mode().rightCurrentCount(), test.rightCount) << (&test - cases);
    EXPECT_EQ(game.mode().winner(), test.winner) << (&test - cases);
    EXPECT_EQ(game.mode().isWin(), test.winner != Side::NONE) << (&test - cases);
  }

  BattleLevel nothingToDo({RED_CODE, 0}, {0, 0}, 0);
  EXPECT_TRUE(nothingToDo.mode().isWin());
}

TEST(BattleGameMode, CollectsTheColorsOfBothSides) {
  BattleLevel game({RED_CODE, traits(YELLOW).code}, {GREEN_CODE, 0}, 5);
  const StepRef step = game.level->steps().makeStep();
  game.mode().collectModel(nullptr, *game.drop(0, 0), *step);
  game.mode().transformModel(*game.drop(2, 0), ObjectType::BOMB, GREEN, *step);
  game.mode().collectModel(nullptr, *game.drop(1, 0), *step);  // nobody's
  game.mode().collectModel(nullptr, *game.drop(0, 1), *step);  // a bomb blows twice and counts once
  EXPECT_EQ(step->records().size(), 2u);
  ActionProcessor(*game.level).run(step);
  EXPECT_EQ(game.mode().leftCurrentCount(), 1);
  EXPECT_EQ(game.mode().rightCurrentCount(), 1);
  game.collect(RED, 4);
  EXPECT_FALSE(game.mode().isTarget(*game.drop(2, 0)));
}

TEST(BattleGameMode, HintsHelpTheLeader) {
  BattleLevel game({RED_CODE, 0}, {GREEN_CODE, 0}, 5);
  DropsBaseData move;
  for (const int cell : {0, 1, 2})
    move.items.add(cell);
  move.items.add(0);
  EXPECT_EQ(game.mode().weighMove(move), 2 * 100 + 200);  // a draw: the right side
  game.collect(RED, 1);
  EXPECT_EQ(game.mode().weighMove(move), 2 * 200 + 100);
  EXPECT_EQ(game.mode().weighFireFlyTarget(game.cell(0, 0)), 100);
  EXPECT_EQ(game.mode().weighFireFlyTarget(game.cell(1, 0)), 0);
  EXPECT_EQ(game.mode().weighFireFlyTarget(game.cell(2, 2)), 80);
}

}  // namespace
}  // namespace ravelo
