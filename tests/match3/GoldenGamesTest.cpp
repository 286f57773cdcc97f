#include <gtest/gtest.h>

#include "match3/GoldenGames.h"

namespace ravelo {
namespace {

class GoldenGames : public testing::TestWithParam<GoldenGame> {};

TEST_P(GoldenGames, EndAsTheyAlwaysDid) {
  LevelFixture game(GetParam().rows);
  GetParam().prepare(game);
  game.start(5489);
  game.settle();
  SeededRand random(1);
  while (GetParam().play(game, random)) {
  }
  EXPECT_EQ(outcome(game), GetParam().end);
  EXPECT_TRUE(game.log.errors.empty());
}

INSTANTIATE_TEST_SUITE_P(, GoldenGames, testing::ValuesIn(golden::GAMES),
                         [](const auto& game) { return std::string(game.param.name); });

}  // namespace
}  // namespace ravelo
