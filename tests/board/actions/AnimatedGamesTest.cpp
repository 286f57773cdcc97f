#include <gtest/gtest.h>

#include "board/actions/AnimatedGame.h"
#include "match3/GoldenGames.h"
#include "ui/UiTest.h"

namespace ravelo {
namespace {

// No pack is loaded here: every picture and sound is missing, and nothing may depend on them.
class AnimatedGoldenGames : public UiTest, public testing::WithParamInterface<GoldenGame> {};

TEST_P(AnimatedGoldenGames, EndAsThePlainOnes) {
  AnimatedGame screen(*device, GetParam().rows);
  GetParam().prepare(screen.game);
  screen.start();
  screen.game.settle();
  SeededRand random(1);
  do {
    ASSERT_TRUE(screen.waitForRest());
    ASSERT_NO_FATAL_FAILURE(screen.expectSameDrops());
  } while (GetParam().play(screen.game, random));
  EXPECT_EQ(outcome(screen.game), GetParam().end);
}

// Drops vanish from the screen, as after a fault somewhere: the game comes out the same.
TEST_P(AnimatedGoldenGames, GoOnWhereViewsAreMissing) {
  AnimatedGame screen(*device, GetParam().rows);
  GetParam().prepare(screen.game);
  screen.start();
  screen.game.settle();
  SeededRand random(1), faults(2);
  do {
    for (int turn = 0; screen.isPlaying(); ++turn) {
      const int cell = static_cast<int>(faults.nextInt(81));
      if (turn % 10 == 0) screen.views.field().removeDropFromCell(cell % 9, cell / 9);
      ASSERT_LT(turn, 120 * Device::FRAMES_PER_SECOND);
      turns(1);
    }
  } while (GetParam().play(screen.game, random));
  EXPECT_EQ(outcome(screen.game), GetParam().end);
}

INSTANTIATE_TEST_SUITE_P(, AnimatedGoldenGames, testing::ValuesIn(golden::GAMES),
                         [](const auto& game) { return std::string(game.param.name); });

// Whatever is in the air when the player leaves, nothing of it reaches the next level.
class ClosedLevels : public UiTest {};

TEST_F(ClosedLevels, LeaveNothingBehind) {
  SeededRand random(7);
  for (std::uint32_t level = 0; level < 200; ++level) {
    const GoldenGame& golden = golden::GAMES[level % std::size(golden::GAMES)];
    AnimatedGame screen(*device, golden.rows);
    golden.prepare(screen.game);
    screen.start(level + 1);
    screen.game.settle();
    for (int turnsLeft = static_cast<int>(random.nextInt(400)); turnsLeft > 0; --turnsLeft) {
      if (!screen.isPlaying()) golden.play(screen.game, random);
      turns(1);
    }
    screen.close();
    const int score = screen.game.level->gameMode().score();
    turns(static_cast<int>(random.nextInt(60)));
    ASSERT_EQ(screen.game.level->gameMode().score(), score);
    ASSERT_EQ(Framework::stageStarling()->childCount(), 0);
  }
}

}  // namespace
}  // namespace ravelo
