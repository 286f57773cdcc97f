#include <gtest/gtest.h>

#include <algorithm>

#include "match3/LevelFixture.h"
#include "match3/matching/DropsMatcher.h"
#include "match3/spawn/OutScreenSpawnCoordFinder.h"
#include "match3/spawn/SpawnPointManager.h"
#include "match3/spawn/WeightedColorGenerator.h"
#include "match3/turn/GameCommunicator.h"

namespace ravelo {
namespace {

using enum ObjectType;

const std::vector<std::string_view> EMPTY_BOARD(9, "---------");
const std::vector<std::string_view> COLORLESS_BOARD(9, ".........");

// The board of a 9 x 9 level alone: nothing falls, nothing is matched.
struct SupplyTest : testing::Test {
  LevelFixture game{EMPTY_BOARD};

  SpawnPointManager& supply() { return game.level->spawnPointManager(); }
  // The columns in which one step of supply puts drops, in the order in which it does.
  std::vector<int> serve() {
    game.field().resetMove([](const ItemModel&) {});
    const StepRef step = game.level->steps().makeStep();
    supply().update(*step);
    std::vector<int> columns;
    for (const ActionData& record : step->records())
      columns.push_back(record.toX);
    return columns;
  }
  void takeDrops() {
    for (CellModel& cell : game.field().cells())
      if (cell.item) game.field().clearItem(cell);
  }
  void keepPoints(std::size_t count) { game.config->spawnPoints.resize(count); }
};

TEST_F(SupplyTest, ServesTheSpawnPointsInADrawnOrder) {
  keepPoints(3);
  game.start();
  EXPECT_EQ(serve(), (std::vector{1, 2, 0}));
  EXPECT_TRUE(serve().empty());  // the cells are taken; the order is drawn all the same
  takeDrops();
  const std::vector<int> third = serve();

  SeededRand twin(5489);
  std::vector<int> order{0, 1, 2};
  VectorUtils::shuffle(order, twin);
  VectorUtils::shuffle(order, twin);
  EXPECT_EQ(order, (std::vector{2, 1, 0}));
  VectorUtils::shuffle(order, twin);
  EXPECT_EQ(third, order);
}

TEST_F(SupplyTest, NothingComesInWhereThePointsWereTaken) {
  keepPoints(3);
  game.start();
  supply().clearItemCannonsAtCoord({1, 0});
  EXPECT_EQ(serve().size(), 2u);
  EXPECT_FALSE(game.drop(1, 0));
}

TEST_F(SupplyTest, RequestedDropsComeFirst) {
  keepPoints(3);
  game.config->spawnPoints[1].ammunition = {BOMB};
  game.config->spawnPoints[1].colors = {ItemColor::BLACK};
  game.config->spawnPoints[2].ammunition = {STRIPE};
  game.start();
  const auto typeAt = [&](int x) { return game.drop(x, 0) ? game.drop(x, 0)->type : NONE; };

  supply().requestItemOnTop({FLY});
  supply().requestItemOnTop({BOMB, 0, ItemColor::BLACK});
  supply().requestItemOnTop({BOMB, 100});
  serve();
  EXPECT_EQ(typeAt(0), FLY);
  EXPECT_EQ(typeAt(1), BOMB);  // the only kind it has; and black, the only colour
  EXPECT_EQ(game.drop(1, 0)->color, ItemColor::BLACK);
  EXPECT_EQ(typeAt(2), NONE);

  EXPECT_EQ(supply().getNumberOfItemRequestsOfType(BOMB), 1);
  takeDrops();
  serve();
  EXPECT_EQ(typeAt(0), DEFAULT);
  EXPECT_EQ(typeAt(1), NONE);  // its next one is not due yet
  supply().removeRequestedSpawnsOfType(BOMB);
  EXPECT_EQ(supply().getNumberOfItemRequestsOfType(BOMB), 0);
}

TEST_F(SupplyTest, AReelIsServedBeforeAllOthers) {
  keepPoints(1);
  game.config->spawnPoints[0].reel = {{BOMB, ItemColor::RED}, {FLY}};
  game.start();
  std::vector<ObjectType> types;
  for (int i = 0; i < 3; ++i) {
    serve();
    types.push_back(game.drop(0, 0)->type);
    EXPECT_NE(game.drop(0, 0)->color, ItemColor::NONE);
    if (i == 0) {
      EXPECT_EQ(game.drop(0, 0)->color, ItemColor::RED);
    }
    takeDrops();
  }
  EXPECT_EQ(types, (std::vector{BOMB, FLY, DEFAULT}));
}

TEST_F(SupplyTest, ALongEndCascadeBringsMoreColors) {
  game.start();
  WeightedColorGenerator& colors = game.level->colorGenerator();
  game.level->matcher().nEndCascade = 24;
  serve();
  EXPECT_EQ(colors.getNumberOfColors(), 6);
  game.level->endGame().endGame(EndGameType::END_GAME_SURRENDER);
  serve();
  EXPECT_EQ(colors.getNumberOfColors(), 7);
  EXPECT_EQ(game.level->matcher().nEndCascade, 1);
}

TEST_F(SupplyTest, SchedulesBringSpecialDrops) {
  game.config->specialItemsAmmunitionData = {{BOMB, 5, 2, 3}, {FLY, 0, 1, 9}};
  game.start();
  const StepRef step = game.level->steps().makeStep();
  ItemModel& drop = game.level->models().createItem(DEFAULT, ItemColor::RED);
  GameCommunicator& board = game.level->communicator();
  std::vector<int> requests;
  for (int move = 0; move < 7; ++move) {
    board.onSuccessfulSwitch(drop, drop, *step);
    board.onItemRemoved(drop, *step);
    board.onItemRemoved(drop, *step);
    requests.push_back(supply().getNumberOfItemRequestsOfType(BOMB));
  }
  EXPECT_EQ(requests, (std::vector{0, 2, 2, 2, 2, 2, 4}));
  EXPECT_EQ(supply().getNumberOfItemRequestsOfType(FLY), 0);
}

TEST_F(SupplyTest, StonesStayBetweenTheirLimits) {
  game.config->stoneSpawnRate = 3;
  game.config->minNumStoneOnScreen = 1;
  game.config->maxNumStoneOnScreen = 3;
  game.start();
  const StepRef step = game.level->steps().makeStep();
  ItemModel& drop = game.level->models().createItem(DEFAULT, ItemColor::RED);
  ItemModel& stone = game.level->models().createItem(STONE, ItemColor::NONE);
  const auto stonesAfter = [&](int moves, ItemModel& removed) {
    for (int i = 0; i < moves; ++i)
      game.level->communicator().onSuccessfulSwitch(drop, drop, *step);
    game.level->communicator().onItemRemoved(removed, *step);
    return supply().getNumberOfItemRequestsOfType(STONE);
  };
  EXPECT_EQ(stonesAfter(0, drop), 1);  // the least
  EXPECT_EQ(stonesAfter(2, drop), 1);
  EXPECT_EQ(stonesAfter(1, drop), 2);  // one more every three moves
  EXPECT_EQ(stonesAfter(0, drop), 2);
  EXPECT_EQ(stonesAfter(0, stone), 0);  // destroyed: none for the rest of the move
  EXPECT_EQ(stonesAfter(0, drop), 0);
  EXPECT_EQ(stonesAfter(1, drop), 1);
}

// The first board.

TEST(FirstBoard, HasNoMatches) {
  LevelFixture game(COLORLESS_BOARD);
  game.start();
  EXPECT_EQ(game.rows()[0], "CRYYRYOPP");
  EXPECT_EQ(game.rows()[1], "PYOCCPCRR");
  EXPECT_EQ(game.rows()[2][4], 'R');  // a purple one would have made a line
}

TEST(FirstBoard, HelpPutsAColorIntoEachCorner) {
  LevelFixture game(COLORLESS_BOARD);
  game.info.usePlayerHelp = game.info.lastLevel = true;
  game.info.repeat = 15;
  game.start();
  // Where each group lies. No more than eight of its cells take its colour at once, and those the others
  // may have by chance: so its colour is the most frequent one.
  const std::vector<std::string_view> groups{"000000000", "110000000", "111111111", "11111....", ".........",
                                             "....33333", "333333333", "222222233", "222222222"};
  for (const char group : {'0', '1', '2', '3'}) {
    std::array<int, COLOR_ID_COUNT> counts{};
    for (const CellModel& cell : game.field().cells())
      if (groups[static_cast<std::size_t>(cell.y)][static_cast<std::size_t>(cell.x)] == group)
        ++counts[static_cast<std::size_t>(cell.item->color)];
    EXPECT_GE(*std::max_element(counts.begin(), counts.end()), 7) << group;
  }
}

// A group may get its last cell from the last row.
TEST(FirstBoard, HelpReachesSmallBoards) {
  LevelFixture game({"....", "....", "....", "...."});
  game.info.usePlayerHelp = game.info.lastLevel = true;
  game.info.repeat = 15;
  game.start();
  std::array<int, COLOR_ID_COUNT> counts{};
  for (const CellModel& cell : game.field().cells())
    ++counts[static_cast<std::size_t>(cell.item->color)];
  EXPECT_GE(*std::max_element(counts.begin(), counts.end()), 8);
}

TEST(FirstBoard, EveryDropGetsAColorWhereNoneFits) {
  for (const bool help : {false, true}) {
    LevelFixture game(COLORLESS_BOARD);
    game.config->numberOfItemColors = 1;
    game.info.usePlayerHelp = game.info.lastLevel = true;
    game.info.repeat = help ? 15 : 0;
    game.start();
    for (const CellModel& cell : game.field().cells())
      EXPECT_EQ(cell.item ? cell.item->color : ItemColor::NONE,
                cell.item || !help ? ItemColor::CYAN : ItemColor::NONE);
  }
}

// Drops that wait above the window.

TEST(OutScreenSpawn, FindsThePlainDropThatComesNext) {
  LevelFixture game(std::vector<std::string_view>(20, "GRG"));
  game.config->cameraTargets = {{1, 15}};
  game.start();
  const auto foundFrom = [&](int x, int y) {
    const CellModel* cell = findSpawnCellOutsideScreenLeadingTo(game.field(), game.cell(x, y));
    return cell ? cell->y : -1;
  };
  ASSERT_EQ(game.field().activeBoardArea.topLeft.y, 11);
  EXPECT_EQ(foundFrom(0, 18), 10);
  EXPECT_EQ(foundFrom(0, 11), 10);
  game.field().transformDrop(*game.drop(0, 10), BOMB);
  EXPECT_EQ(foundFrom(0, 18), -1);  // the ones behind it do not count

  // A spawn point on the screen brings the drop itself.
  game.field().activeBoardArea.setTarget({1, 4});
  EXPECT_EQ(foundFrom(0, 3), -1);
}

}  // namespace
}  // namespace ravelo
