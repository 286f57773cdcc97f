#include <gtest/gtest.h>

#include "match3/LevelFixture.h"
#include "match3/actions/ActionAnimator.h"

namespace ravelo {
namespace {

using enum ObjectType;

struct EndGameTest : testing::Test, Lifetime {
  // Without new drops, so that nothing but the cascade itself happens.
  LevelFixture game{{"CO-", "OG-", "--#"}};
  std::vector<std::string> heard;

  void start(int moves) {
    game.config->spawnPoints.clear();
    game.config->levelVariant.movesLimit = moves;
    game.config->levelVariant.collectorTargets = {{10001, 1000}};
    game.bus.addEventListener<&EndGameTest::hear>(Match3EventType::AUTOCOMPLETE, *this);
    game.bus.addEventListener<&EndGameTest::hear>(Match3EventType::ON_GAME_WIN, *this);
    game.bus.addEventListener<&EndGameTest::hear>(Match3EventType::END_GAME, *this);
    game.start();
  }
  void hear(const Match3Event& event) {
    if (const GameEnd* end = event.get<GameEnd>())
      heard.push_back(end->win ? "END_GAME won" : "END_GAME lost");
    else
      heard.push_back(event.type == Match3EventType::AUTOCOMPLETE ? "AUTOCOMPLETE" : "ON_GAME_WIN");
  }
  void end(EndGameType type) { game.level->endGame().endGame(type); }
};

TEST_F(EndGameTest, EveryMoveLeftIsWorthItsPoints) {
  start(7);
  end(EndGameType::END_GAME_WIN);
  EXPECT_EQ(heard, (std::vector<std::string>{"AUTOCOMPLETE", "ON_GAME_WIN", "END_GAME won"}));
  EXPECT_EQ(game.level->gameMode().movesLeft(), 0);
  const std::vector<ActionData> stripes = game.records(DropActionType::TRANSFORM);
  ASSERT_EQ(stripes.size(), 4u);  // and three moves without a drop
  EXPECT_EQ(game.records(DropActionType::ADD_MOVES).size(), 7u);
  EXPECT_EQ(game.level->gameMode().score(), 7 * 3000);
  EXPECT_EQ(game.rows(), (std::vector<std::string>{"---", "---", "--#"}));  // all of them went off

  // The direction is drawn first, then the drop.
  SeededRand twin(5489);
  EXPECT_EQ(stripes[0].type, twin.int32() % 2 ? TIMED_VERTICAL : TIMED_HORIZONTAL);
  const auto drop = static_cast<int>(twin.int32() % 4);
  EXPECT_TRUE(stripes[0].toX == drop % 2 && stripes[0].toY == drop / 2);
}

TEST_F(EndGameTest, SpecialsGoOffWithoutMoves) {
  start(0);
  game.field().transformDrop(*game.drop(0, 0), BOMB);
  end(EndGameType::END_GAME_WIN);
  EXPECT_EQ(heard.back(), "END_GAME won");
  EXPECT_FALSE(game.field().hasActivated());
  EXPECT_EQ(game.records(DropActionType::SILENT_TRANSFORM).front().detonationDelay, 1);
}

TEST_F(EndGameTest, OnlyTheFirstReasonCounts) {
  start(0);
  end(EndGameType::END_GAME_WIN);
  end(EndGameType::END_GAME_SURRENDER);
  EXPECT_EQ(heard, (std::vector<std::string>{"END_GAME won", "ON_GAME_WIN"}));
  EXPECT_EQ(game.level->endGame().typeEndGame(), EndGameType::END_GAME_WIN);
}

TEST_F(EndGameTest, ALostGameGoesOnWithBoughtMoves) {
  start(0);
  game.level->endGame().checkConditions();
  EXPECT_EQ(heard, (std::vector<std::string>{"END_GAME lost"}));
  game.level->gameMode().setMoves(5);
  const SpecElementVO bought[] = {{BOMB, 2}};
  game.level->endGame().resetLostStatus(bought);
  EXPECT_EQ(game.records(DropActionType::TRANSFORM).size(), 2u);
}

TEST_F(EndGameTest, NothingHappensAfterTheLevel) {
  start(5);
  game.level->dispose();
  end(EndGameType::END_GAME_WIN);
  EXPECT_TRUE(heard.empty());
}

// A screen that shows nothing still ends.
TEST_F(EndGameTest, ACascadeThatNobodyPlaysEnds) {
  start(5);
  struct Idle final : IActionProcessor {
    void run(const StepRef&) override {}
  };
  game.level->animator().start(std::make_unique<Idle>());
  end(EndGameType::END_GAME_WIN);
  EXPECT_EQ(heard.back(), "END_GAME won");
}

}  // namespace
}  // namespace ravelo
