#include <gtest/gtest.h>

#include "match3/LevelFixture.h"
#include "match3/matching/DropsComboData.h"
#include "match3/modes/PotionGameMode.h"
#include "match3/spawn/SpawnPointManager.h"

namespace ravelo {
namespace {

using enum ObjectType;

constexpr int MIST = 40200;

// Nine by nine with mist in some rows. New potions come from spawn points only.
struct PotionLevel : LevelFixture {
  explicit PotionLevel(LevelType type, std::initializer_list<int> mistRows = {2, 3, 5})
      : LevelFixture(std::vector<std::string_view>(9, ".........")) {
    setType(type);
    for (const int y : mistRows)
      put(4, y, MIST);
    config->levelVariant.potion.replaceOutsideScreen = false;
  }
  void begin() {
    start();
    step = level->steps().makeStep();
  }
  PotionGameMode& mode() const { return static_cast<PotionGameMode&>(level->gameMode()); }

  // What the rules tell the listeners.
  void acceptSwap() { level->communicator().onSuccessfulSwitch(*drop(0, 0), *drop(1, 0), *step); }
  void remove(ItemModel& item) { level->communicator().onItemRemoved(item, *step); }
  int owedPotions() const { return level->spawnPointManager().getNumberOfItemRequestsOfType(CONTAINER); }

  StepRef step;
};

TEST(PotionGameModeTest, EachPotionThatLeavesClearsTheNextRowOfMist) {
  for (const LevelType type : {LevelType::COLLECT_CONTAINER, LevelType::CROSS_LINE}) {
    PotionLevel game(type);
    game.put(0, 8, CONTAINER);
    game.begin();
    for (const int cleared : {2, 3, 5}) {
      EXPECT_TRUE(game.cell(4, cleared).flooded);
      game.remove(*game.drop(0, 8));
      EXPECT_FALSE(game.cell(4, cleared).flooded);
      game.remove(*game.drop(1, 8));  // a plain drop
    }
    EXPECT_TRUE(game.mode().floodManager().isFloodAllCell());
  }

  PotionLevel byHand(LevelType::COLLECT_CONTAINER);
  byHand.config->levelVariant.potion.autoFill = false;
  byHand.config->levelVariant.potion.manualFillRows = {{{{4, 5}, {4, 3}}}, {{{4, 2}}}};
  byHand.begin();
  EXPECT_EQ(byHand.mode().targetCount(), 2);
  byHand.remove(byHand.level->models().createItem(CONTAINER, ItemColor::RED));
  EXPECT_FALSE(byHand.cell(4, 3).flooded);
  EXPECT_FALSE(byHand.cell(4, 5).flooded);
  EXPECT_TRUE(byHand.cell(4, 2).flooded);
}

TEST(PotionGameModeTest, BringsAPotionEveryFewSwaps) {
  PotionLevel game(LevelType::COLLECT_CONTAINER);
  game.config->levelVariant.potion.spawnPotionAfterNumSwitches = 2;
  game.config->levelVariant.potion.maxNumPotionOnScreen = 1;
  game.begin();
  std::vector<int> owed;
  for (int swap = 1; swap <= 9; ++swap) {
    game.acceptSwap();
    game.remove(*game.drop(4, 4));
    game.remove(*game.drop(4, 4));
    owed.push_back(game.owedPotions());
    // The one that fell due on the sixth swap is lost: the first is still on its way.
    if (swap == 7) game.level->spawnPointManager().removeRequestedSpawnsOfType(CONTAINER);
  }
  EXPECT_EQ(owed, (std::vector<int>{0, 0, 1, 1, 1, 1, 1, 0, 1}));
}

TEST(PotionGameModeTest, KeepsAFewPotionsOnTheScreenUntilTheMistIsGone) {
  PotionLevel game(LevelType::COLLECT_CONTAINER, {4});
  game.config->levelVariant.potion.minNumPotionOnScreen = 2;
  game.begin();
  std::vector<int> owed;
  for (int swap = 0; swap < 2; ++swap) {
    game.acceptSwap();
    for (int removed = 0; removed < 2; ++removed) {
      game.remove(*game.drop(4, 4));
      owed.push_back(game.owedPotions());
    }
  }
  // One owed and brought in this move counts twice.
  EXPECT_EQ(owed, (std::vector<int>{1, 1, 2, 2}));

  game.remove(game.level->models().createItem(CONTAINER, ItemColor::RED));
  EXPECT_EQ(game.owedPotions(), 0);
  game.acceptSwap();
  game.remove(*game.drop(4, 4));
  EXPECT_EQ(game.owedPotions(), 0);
}

TEST(PotionGameModeTest, APotionMayComeFromAboveTheWindow) {
  LevelFixture game(std::vector<std::string_view>(20, "........."));
  game.setType(LevelType::COLLECT_CONTAINER);
  game.put(4, 19, MIST);
  game.config->cameraTargets = {{4, 15}};
  game.config->levelVariant.potion.minNumPotionOnScreen = 1;
  game.start();
  const ItemColor above = game.drop(4, 10)->color;
  const StepRef step = game.level->steps().makeStep();
  game.level->communicator().onItemRemoved(*game.drop(4, 13), *step);
  EXPECT_EQ(game.drop(4, 10)->type, CONTAINER);
  EXPECT_EQ(game.drop(4, 10)->color, above);
  ASSERT_EQ(step->records().size(), 1u);
  EXPECT_EQ(step->records()[0].key, DropActionType::SILENT_TRANSFORM);
}

TEST(PotionGameModeTest, CountsNoMorePotionsThanTheGoalNeeds) {
  PotionLevel game(LevelType::COLLECT_CONTAINER);
  for (const int x : {0, 2, 4, 6})
    game.put(x, 8, CONTAINER);
  game.begin();
  EXPECT_EQ(game.mode().targetCount(), 3);
  game.level->makeChaneDestroyTargets({{game.drop(0, 8), game.drop(2, 8), game.drop(4, 8), game.drop(6, 8)}},
                                      false);
  EXPECT_EQ(game.records(DropActionType::COLLECT_POTION).size(), 3u);
  EXPECT_EQ(game.records(DropActionType::BREAK_POTION).size(), 1u);
  EXPECT_EQ(game.mode().currentCount(), 3);
  EXPECT_TRUE(game.mode().isWin());
}

TEST(PotionGameModeTest, SavesBubblesAndBreaksPotions) {
  PotionLevel game(LevelType::CROSS_LINE, {});
  game.config->levelVariant.saveBubble = {{1, {{2, 8, 0, 1}}}};
  game.put(2, 7, BUBBLE);
  game.put(5, 5, BUBBLE);
  game.put(0, 8, CONTAINER);
  game.begin();
  EXPECT_EQ(game.mode().targetCount(), 2);
  // One bubble is a cell from the line, the other six; each cell costs its drop and the open water.
  game.bus.dispatchEventWith(Match3EventType::END_GAME, GameEnd{false, EndGameType::END_GAME_LOSE_MOVE});
  EXPECT_EQ(game.mode().targetValue(), 2 + 12);

  game.level->makeChaneDestroyTargets({{game.drop(0, 8), game.drop(2, 8)}}, false);
  EXPECT_EQ(game.records(DropActionType::BREAK_POTION).size(), 1u);
  EXPECT_EQ(game.records(DropActionType::COLLECT_BUBBLE).size(), 1u);
  EXPECT_EQ(game.mode().currentCount(), 1);
}

// A bubble rises through the column x = 4, past a plain drop, a cloud and a lock.
TEST(PotionGameModeTest, HintsAndFireFliesClearTheWayOfBubbles) {
  PotionLevel game(LevelType::CROSS_LINE, {});
  for (std::vector<Direction>& row : game.config->accelerationMap)
    row.assign(9, Direction::UP);
  game.put(4, 8, BUBBLE);
  game.put(4, 5, CLOUD_2);
  game.put(4, 3, ANTI_MOVE);
  game.put(0, 0, CONTAINER);
  game.put(0, 1, STONE);
  game.begin();

  struct Target {
    FieldCoord cell;
    int weight;
  };
  game.mode().prepareFireFlyTargets({0, 0});
  for (const Target& target : {Target{{0, 0}, 100},
                               {{4, 5}, 90},
                               {{4, 3}, 80},
                               {{0, 1}, 80},
                               {{4, 7}, 70},
                               {{4, 6}, 0},
                               {{8, 8}, 0}})
    EXPECT_EQ(game.mode().weighFireFlyTarget(*game.field().getCell(target.cell)), target.weight)
        << target.cell.x << ", " << target.cell.y;

  const auto weigh = [&game](FieldCoord from, FieldCoord to, std::initializer_list<FieldCoord> cells) {
    DropsBaseData move;
    move.moveFrom = from;
    move.moveTo = to;
    for (const FieldCoord& cell : cells) {
      move.cells.add(game.field().getCell(cell)->index);
      move.items.add(game.field().getCell(cell)->index);
    }
    return game.mode().weighMove(move);
  };
  EXPECT_EQ(weigh({8, 0}, {8, 1}, {{8, 1}, {7, 1}, {6, 1}}), 0);
  EXPECT_EQ(weigh({4, 8}, {4, 7}, {}), 200);                             // the bubble moves ahead
  EXPECT_EQ(weigh({4, 7}, {4, 8}, {}), 200);                             // the same, seen from the other drop
  EXPECT_EQ(weigh({3, 8}, {4, 8}, {}), 0);                               // it moves aside
  EXPECT_EQ(weigh({2, 7}, {2, 6}, {{2, 7}, {3, 7}, {4, 7}}), 200);       // a drop on its way
  EXPECT_EQ(weigh({6, 6}, {6, 5}, {{5, 5}, {6, 5}, {7, 5}}), 300 + 50);  // beside the cloud
  EXPECT_EQ(weigh({0, 0}, {1, 0}, {{1, 0}, {0, 0}}), 200 + 50);          // a potion, and a stone below
}

}  // namespace
}  // namespace ravelo
