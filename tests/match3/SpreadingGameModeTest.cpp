#include <gtest/gtest.h>

#include "match3/LevelFixture.h"
#include "match3/matching/DropsComboData.h"

namespace ravelo {
namespace {

using enum ObjectType;

const struct {
  char letter;
  std::vector<ObjectType> lies;
} THINGS[] = {{'b', {BLACK_STORM}}, {'w', {WHITE_STORM_1}},  {'W', {WHITE_STORM_2}},
              {'v', {VINE_1}},      {'V', {VINE_1, VINE_2}}, {'i', {VINE_1, ICE_BLOCK_1}},
              {'a', {ANTI_MOVE}},   {'o', {BOMB}},           {'s', {STONE}},
              {'p', {CONTAINER}}};

// Plain drops, and on them what the letters say.
struct SpreadingLevel : LevelFixture {
  SpreadingLevel(LevelType type, const std::vector<std::string_view>& rows)
      : LevelFixture(std::vector<std::string_view>(
            rows.size(), std::string_view("..........").substr(0, rows[0].size()))) {
    setType(type);
    for (int y = 0; y < static_cast<int>(rows.size()); ++y)
      for (int x = 0; x < static_cast<int>(rows[0].size()); ++x)
        for (const auto& [letter, lies] : THINGS)
          if (rows[static_cast<std::size_t>(y)][static_cast<std::size_t>(x)] == letter)
            for (const ObjectType what : lies)
              put(x, y, what);
  }
  // The end of a move that has hit one blocker of the given type, if any.
  void endMove(ObjectType hit = NONE) {
    const StepRef step = level->steps().makeStep();
    ItemModel& any = level->models().createItem(DEFAULT, ItemColor::RED);
    level->communicator().onSuccessfulSwitch(any, any, *step);
    if (hit != NONE) level->communicator().onBlockerHit(level->models().createBlocker(hit), *step);
    level->gameMode().onEndUserMove(*step);
    ActionProcessor(*level).run(step);
  }
  // The blockers of the first row: storms, vines on the ground and over a drop.
  std::string blockers() const {
    std::string row;
    for (int x = 0; x < field().fieldSizeX; ++x) {
      const CellModel& here = cell(x, 0);
      const bool tile = here.getBlockerByType(VINE_1), lock = here.getBlockerByType(VINE_2);
      row += here.getBlockerByType(BLACK_STORM)     ? 'b'
             : here.getBlockerByType(WHITE_STORM_1) ? 'w'
             : here.getBlockerByType(WHITE_STORM_2) ? 'W'
             : tile && lock                         ? 'V'
             : tile                                 ? 'v'
             : lock                                 ? 'l'
                                                    : '.';
    }
    return row;
  }
};

TEST(KickStormGameMode, StormsSwallowWhatStandsBesideThem) {
  const struct {
    std::string_view before;
    ObjectType hit;
    std::string after;
  } cases[] = {
      {"sb.", NONE, ".bb"},
      {"ob.", NONE, ".bb"},  // plain drops first
      {"sbo", NONE, ".bb"},
      {"sbp", NONE, ".b."},
      {"sb.", BLACK_STORM, ".b."},
      {"b.sw.", BLACK_STORM, "b..Ww"},  // white storms go on, and one that has grown swallows at once
      {"b.sW.", WHITE_STORM_2, "bb.W."},
      {"w.sWws", NONE, "w..WW."},          // the one beside a grown storm grows
      {"ssssssssb.", NONE, "........bb"},  // also just outside the window
  };
  for (const auto& test : cases) {
    SpreadingLevel game(LevelType::CLEAN_CELLS, {test.before});
    game.start();
    game.endMove(test.hit);
    EXPECT_EQ(game.blockers(), test.after) << test.before;
  }
}

TEST(KickStormGameMode, CountsTheStormsThatAreLeft) {
  SpreadingLevel game(LevelType::CLEAN_CELLS, {"sb.sWs", "ssssss"});
  game.start();
  const GameModeBase& mode = game.level->gameMode();
  EXPECT_EQ(mode.remainCount(), 2);
  game.endMove();
  EXPECT_EQ(mode.remainCount(), 3);
  EXPECT_EQ(mode.initialCount(), 2);
  EXPECT_EQ(mode.targetValue(), 4);  // by lives

  const auto hit = [&game](int x) {
    game.level->makeChaneDestroyTargets({{game.cell(x, 0).getOnTop()}}, false);
  };
  hit(4);
  EXPECT_EQ(mode.remainCount(), 3);  // it has only shrunk
  hit(4);
  EXPECT_EQ(mode.remainCount(), 2);
  hit(1);
  hit(2);
  EXPECT_TRUE(mode.isWin());
}

TEST(KickStormGameMode, HintsAndFireFliesGoForStorms) {
  SpreadingLevel game(LevelType::CLEAN_CELLS, {"bW.", "...", "..i"});
  game.start();
  const GameModeBase& mode = game.level->gameMode();
  DropsBaseData move;
  for (const int cell : {3, 4, 5})
    move.cells.add(cell);
  // A match hurts all three blockers beside it, and two of them are storms.
  EXPECT_EQ(mode.weighMove(move), 3 * 50 + 2 * 100);
  EXPECT_EQ(mode.weighFireFlyTarget(game.cell(1, 0)), 100);
  EXPECT_EQ(mode.weighFireFlyTarget(game.cell(2, 2)), 0);
}

TEST(UnravelVineGameMode, VinesGrowOrSpread) {
  const struct {
    std::string_view before;
    int chanceToGrow;
    std::string after;
  } cases[] = {
      {"v.", 100, "V."}, {"v.", 0, "vv"},
      {"ov.", 0, ".vv"},                                   // plain drops first
      {"sv", 0, "vv"},                                     // stones are covered too
      {"av", 0, ".V"},                                     // nowhere to go: it grows all the same
      {"pV", 0, ".V"},   {"V.", 100, "Vv"},                // locks only spread
      {"i.", 0, "v."},   {"aaaaaaaavv", 0, "........Vv"},  // a cell never holds two, be it outside the window
  };
  for (const auto& test : cases) {
    SpreadingLevel game(LevelType::CLEAN_TILES, {test.before});
    game.config->levelVariant.chanceToGrow = test.chanceToGrow;
    game.start();
    game.endMove(VINE_2);  // nothing happens after a hit
    game.endMove(VINE_1);
    game.endMove();
    EXPECT_EQ(game.blockers(), test.after) << test.before;
  }
}

TEST(UnravelVineGameMode, CountsTheVinesOnTheGround) {
  SpreadingLevel game(LevelType::CLEAN_TILES, {"sssssss..v"});
  game.config->levelVariant.chanceToGrow = 0;
  game.start();
  const GameModeBase& mode = game.level->gameMode();
  EXPECT_EQ(mode.remainCount(), 1);  // also outside the window
  game.endMove();
  EXPECT_EQ(mode.remainCount(), 1);  // but vines spread from inside it
  game.bus.dispatchEventWith(Match3EventType::END_GAME, GameEnd{false, EndGameType::END_GAME_LOSE_MOVE});
  EXPECT_EQ(mode.targetValue(), 1);
}

// Each vine is worth something else: on the ground, over a drop, and under a block.
TEST(UnravelVineGameMode, HintsAndFireFliesGoForVines) {
  SpreadingLevel game(LevelType::CLEAN_TILES, {"vVi."});
  game.start();
  const GameModeBase& mode = game.level->gameMode();
  DropsBaseData move;
  for (const int cell : {0, 1})
    move.cells.add(cell);
  EXPECT_EQ(mode.weighMove(move), 100 + (100 + 200 + 50) + 50);
  const std::pair<int, int> weights[] = {{0, 90}, {1, 100}, {2, 0}, {3, 0}};
  for (const auto& [x, weight] : weights)
    EXPECT_EQ(mode.weighFireFlyTarget(game.cell(x, 0)), weight) << x;
}

}  // namespace
}  // namespace ravelo
