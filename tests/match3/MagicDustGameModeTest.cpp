#include <gtest/gtest.h>

#include "match3/LevelFixture.h"
#include "match3/fireflies/FireFlyManager.h"
#include "match3/matching/DropsComboData.h"

namespace ravelo {
namespace {

using enum ObjectType;

// A board of plain drops. Letters: "d" dust, "i" ice, "s" a stone, "l" a lock, "c" ice over dust, "#" closed.
struct DustLevel : LevelFixture {
  explicit DustLevel(const std::vector<std::string_view>& ground)
      : LevelFixture(std::vector<std::string_view>(
            ground.size(), std::string_view(".........").substr(0, ground[0].size()))) {
    setType(LevelType::SPREAD_ALL);
    for (int y = 0; y < static_cast<int>(ground.size()); ++y)
      for (int x = 0; x < static_cast<int>(ground[0].size()); ++x) {
        const char letter = ground[static_cast<std::size_t>(y)][static_cast<std::size_t>(x)];
        if (letter == 'd' || letter == 'c') put(x, y, DUST);
        if (letter == 'i' || letter == 'c') put(x, y, ICE_1);
        if (letter == 's') put(x, y, STONE);
        if (letter == 'l') put(x, y, ANTI_MOVE);
        if (letter == '#') put(x, y, 40000);
      }
    start();
    step = level->steps().makeStep();
  }
  std::vector<std::string> dust() const {
    std::vector<std::string> rows(static_cast<std::size_t>(field().fieldSizeY));
    for (const CellModel& cell : field().cells())
      rows[static_cast<std::size_t>(cell.y)] += field().hasDustAtCoord(cell.getCoordinate()) ? 'd' : '.';
    return rows;
  }
  // A special drop in the place of a plain one.
  ItemModel& special(int x, int y, ObjectType type) { return field().transformDrop(*drop(x, y), type); }

  StepRef step;
};

TEST(MagicDustGameModeTest, FireFliesCarryDustUpToTheNextObstacle) {
  struct Case {
    ObjectType type;
    bool dust;
    std::vector<std::string_view> before;
    std::vector<std::string> after;
  };
  const Case cases[] = {
      // They dive at (2, 1).
      {HORIZONTAL, false, {".........", "....d.i.d", "........."}, {".........", "....dd..d", "........."}},
      {HORIZONTAL, true, {".........", "s....l.s.", "........."}, {".........", ".dddddd..", "........."}},
      {HORIZONTAL, true, {".........", "...#..cd.", "........."}, {".........", "ddd.ddddd", "........."}},
      {VERTICAL, true, {"..i", "...", "...", "...", "..d"}, {"...", "..d", "..d", "..d", "..d"}},
      {BOMB, true, {"....", "....", ".is."}, {".ddd", ".ddd", "...d"}},
      {BOMB, true, {"....", "..i.", "...."}, {"....", "....", "...."}},
      {FLY, true, {"....", "....", "...."}, {"....", "..d.", "...."}},
      {FLY, false, {"d...", "....", "...."}, {"d...", "....", "...."}},
  };
  for (const Case& test : cases) {
    DustLevel game(test.before);
    const FireFlyData fly{.type = test.type, .dust = test.dust, .toX = 2, .toY = 1};
    game.level->communicator().onTileHit({.fireFly = &fly}, *game.step);
    EXPECT_EQ(game.dust(), test.after) << (&test - cases);
  }
}

TEST(MagicDustGameModeTest, BlastsCarryDust) {
  struct Case {
    ObjectType type;
    bool inSwap;
    std::string_view before;
    std::string after;
  };
  const Case cases[] = {
      // From the special at x = 0, which hits all others in turn.
      {HORIZONTAL, false, "d...i..d.", "dddd...dd"},
      {HORIZONTAL, false, "c....d.s.", "d....dd.d"},
      {HORIZONTAL, true, "d.l.#....", "dddd.dddd"},
      {BOMB, false, "c.i.", "dddd"},  // whatever lies there
      {BOMB, true, "c.i.", "d..."},   // except right after the swap
      {BOMB, true, "d.i.", "dddd"},
  };
  for (const Case& test : cases) {
    DustLevel game({test.before});
    const int width = static_cast<int>(test.before.size());
    ItemModel& special = game.special(0, 0, test.type);
    const DamageInfo cause{.master = test.inSwap ? &special : nullptr};
    game.field().removeDrop(game.cell(0, 0));
    for (int x = 1; x < width; ++x)
      if (ItemModel* target = game.drop(x, 0); target && target->traits().splashMaker)
        game.level->gameMode().targetDamage(*target, *game.step, {}, cause, &special);
    EXPECT_EQ(game.dust()[0], test.after) << (&test - cases);
  }
}

TEST(MagicDustGameModeTest, DropsThatGoTogetherShareTheirDust) {
  for (const auto& [before, after] : {std::pair{"d.i", "ddd"}, {"c..", "d.."}, {"...", "..."}}) {
    DustLevel game({before});
    BaseModel* const match[] = {game.drop(0, 0), game.drop(1, 0), game.drop(2, 0)};
    for (BaseModel* target : match)
      game.level->gameMode().targetDamage(*target, *game.step, match, {}, nullptr);
    EXPECT_EQ(game.dust()[0], after) << before;
  }
}

TEST(MagicDustGameModeTest, AMixCarriesDustToItsOtherCell) {
  DustLevel game({"...", "di.", "..."});
  ItemModel &bomb = game.special(0, 1, BOMB), &other = game.special(1, 1, BOMB);
  game.level->communicator().onSuccessfulSwitch(*game.drop(0, 1), *game.drop(0, 0), *game.step);
  EXPECT_EQ(game.dust()[0], "...");  // no mix
  game.level->communicator().onSuccessfulSwitch(other, bomb, *game.step);
  EXPECT_EQ(game.dust()[1], "dd.");
}

TEST(MagicDustGameModeTest, CountsOpenCellsAndWhatHoldsDustBack) {
  DustLevel game({"d#s", "i.c"});
  const GameModeBase& mode = game.level->gameMode();
  EXPECT_EQ(mode.targetCount(), 5);
  EXPECT_EQ(mode.currentCount(), 2);
  game.bus.dispatchEventWith(Match3EventType::END_GAME, GameEnd{false, EndGameType::END_GAME_LOSE_MOVE});
  EXPECT_EQ(mode.targetValue(), 2 + 2 + 1);

  DropsBaseData move;
  for (const int cell : {0, 3, 4})
    move.cells.add(cell);
  EXPECT_EQ(mode.weighMove(move), 200);  // the cell without any blocker
}

}  // namespace
}  // namespace ravelo
