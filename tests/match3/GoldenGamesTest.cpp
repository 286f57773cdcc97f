#include <gtest/gtest.h>

#include <tuple>

#include "match3/LevelFixture.h"
#include "match3/spawn/WeightedColorGenerator.h"

namespace ravelo {
namespace {

using enum ObjectType;

// Whole games of a random player, from the first board to the end of the level. A level plays again from its
// seed and its moves on every device and by every build: when one of these ends differently, the logs that
// players have sent can no longer be played.
struct Golden {
  std::string_view name;
  std::vector<std::string_view> rows;
  void (*prepare)(LevelFixture& game);
  std::string_view end;  // see outcome
};

void PrintTo(const Golden& game, std::ostream* stream) {
  *stream << game.name;
}

// The board, the counts, and the next colours: these differ as soon as one draw was too many or too few.
std::string outcome(LevelFixture& game) {
  const GameModeBase& mode = game.level->gameMode();
  std::string text = "\n";
  for (const std::string& row : game.rows())
    text += row + "\n";
  text += std::string(nameOf(game.level->endGame().typeEndGame())) + " after " +
          std::to_string(mode.steps()) + " moves, score " + std::to_string(mode.score()) + ", goal " +
          std::to_string(mode.currentCount()) + " of " + std::to_string(mode.targetCount()) + ", next ";
  for (int i = 0; i < 8; ++i)
    text +=
        LevelFixture::LETTERS[static_cast<std::size_t>(idOf(game.level->colorGenerator().getRandomColor()))];
  return text;
}

class GoldenGames : public testing::TestWithParam<Golden> {};

TEST_P(GoldenGames, EndAsTheyAlwaysDid) {
  LevelFixture game(GetParam().rows);
  GetParam().prepare(game);
  game.start(5489);
  game.settle();
  SeededRand player(1);
  while (game.playAnyMove(player)) {
  }
  EXPECT_EQ(outcome(game), GetParam().end);
  EXPECT_TRUE(game.log.errors.empty());
}

const Golden GAMES[] = {
    {"collector",
     {".........", ".........", ".........", ".........", ".........", ".........", ".........", ".........",
      "........."},
     [](LevelFixture& game) {
       game.config->levelVariant.collectorTargets = {{10005, 40}, {10001, 40}, {20001, 2}};
     },
     R"(
POYRORRPO
COGOOGOPR
CPYRCPCOC
YCPOGRYYG
CGCORCROC
OGPGORRGO
POOGGOGPR
GOPRYRGOG
PRRYOGRYC
end_game_win after 43 moves, score 62800, goal 82 of 82, next RORCYYRR)"},
    // Blockers of every kind, a pipe, a bend and specials from the spawn points.
    {"obstacles",
     {"....#....", ".........", ".........", ".........", ".........", ".........", ".........", ".........",
      "#.......#"},
     [](LevelFixture& game) {
       for (const auto& [x, y, type] : {std::tuple(0, 4, CLOUD_2),
                                        {1, 4, ICE_BLOCK_3},
                                        {2, 4, SAND_1},
                                        {3, 6, COLLECTOR_4},
                                        {6, 4, ANTI_MOVE},
                                        {7, 4, ICE_2},
                                        {8, 4, VINE_2},
                                        {5, 5, STONE},
                                        {4, 2, BOMB},
                                        {2, 2, FLY}})
         game.put(x, y, type);
       game.config->accelerationMap[3][4] = Direction::RIGHT;
       game.config->portals = {{"1", {1, 8}, {0, -1}}, {"2", {4, 1}, {0, 1}}};
       game.config->portals[0].connection = &game.config->portals[1];
       game.config->portals[1].connection = &game.config->portals[0];
       game.config->specialItemsAmmunitionData = {{PAINT, 3, 1, 0}, {COLOR_BOMB, 5, 1, 0}};
       game.config->maxNumStoneOnScreen = 2;
       game.config->stoneSpawnRate = 1;
     },
     R"(
YOYO#OGGY
PPGYPoRGY
GCC?GYPOO
PGGCYG?CP
PYYCOGRYP
OCOGGYyGC
YGYG?OYYC
OO?OCYGyG
#YYOGYYG#
end_game_lose_move after 50 moves, score 120080, goal 0 of 100000, next YRPYYYRP)"},
};

INSTANTIATE_TEST_SUITE_P(, GoldenGames, testing::ValuesIn(GAMES),
                         [](const auto& game) { return std::string(game.param.name); });

}  // namespace
}  // namespace ravelo
