#include <gtest/gtest.h>

#include "match3/LevelFixture.h"

namespace ravelo {
namespace {

using enum ObjectType;

TEST(BoardBuilder, PlacesWhatTheLevelSays) {
  LevelFixture game({"RRR......", ".#-......", ".........", ".........", ".........", ".........",
                     ".........", ".........", "........."});
  game.put(1, 1, DEFAULT);
  game.put(4, 4, COLLECTOR_2);
  game.put(2, 2, BOMB);
  game.config->tileMap[1][2] = {10003};
  game.start();
  EXPECT_EQ(game.rows()[0].substr(0, 3), "RRR");
  EXPECT_NE(game.rows()[0][3], 'R');
  EXPECT_EQ(game.rows()[1].substr(1, 2), "#-");
  EXPECT_EQ(game.drop(2, 2)->type, BOMB);
  for (const auto& [x, y] : {std::pair(4, 4), {5, 4}, {4, 5}, {5, 5}})
    EXPECT_EQ(game.cell(x, y).getBlockerOnTop()->coord(), (FieldCoord{4, 4}));
}

TEST(BoardBuilder, TurnsMistByWhatFedItBefore) {
  LevelFixture game({"...", "...", "..."});
  game.config->accelerationMap[1] = {Direction::RIGHT, Direction::DOWN, Direction::DOWN};
  for (int x = 0; x < 3; ++x)
    game.put(x, 2, 40200);
  game.put(0, 1, 40200);
  game.start();
  EXPECT_EQ(game.cell(0, 1).direction, Direction::UP);
  EXPECT_EQ(game.cell(1, 2).direction, Direction::UP);
}

// The first two rows that this seed has always given.
TEST(BoardBuilder, FillsTheSameBoardFromTheSameSeed) {
  LevelFixture game(std::vector<std::string_view>(9, "........."));
  game.start(5489);
  EXPECT_EQ(game.rows()[0], "CRYYRYOPP");
  EXPECT_EQ(game.rows()[1], "PYOCCPCRR");
}

TEST(BoardBuilder, GivesUpOnABoardWithoutAMove) {
  LevelFixture game({"CYC", "OGO", "CYC"});
  game.start();
  EXPECT_EQ(game.rows()[1], "OGO");
}

}  // namespace
}  // namespace ravelo
