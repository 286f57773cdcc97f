#include <gtest/gtest.h>

#include <optional>
#include <string>
#include <vector>

#include "match3/LevelFixture.h"
#include "match3/matching/ComboMaker.h"
#include "match3/matching/DropsMatcher.h"
#include "match3/turn/ShuffleController.h"

namespace ravelo {
namespace {

using enum ObjectType;

TEST(DropsMatcher, LocksSaveDropsOfAMatch) {
  LevelFixture game({"GRRG", "RGBY"});
  game.put(1, 0, ANTI_MOVE);
  game.start();
  const ItemModel* locked = game.drop(1, 0);
  ASSERT_TRUE(game.swap(0, 1, 0, 0));
  const std::vector<ActionData> matches = game.records(DropActionType::SIMPLE_COMBINATION);
  ASSERT_FALSE(matches.empty());
  EXPECT_EQ(matches[0].score, 60);
  EXPECT_EQ(matches[0].ptTargets().size(), 3u);
  EXPECT_EQ(matches[0].targets().size(), 2u);  // the locked drop does not fly with the others
  EXPECT_EQ(game.drop(locked->x, locked->y), locked);
  EXPECT_TRUE(game.cell(1, 0).blockers.empty());
}

TEST(DropsMatcher, ASpecialOutlivesTheStepThatMakesIt) {
  LevelFixture game({"RRGR", "GYRB"});
  game.start();
  ASSERT_TRUE(game.swap(2, 1, 2, 0));
  ASSERT_EQ(game.records(DropActionType::TRANSFORM_COMBINATION).size(), 1u);
  const ItemModel* special = game.drop(2, 0);
  EXPECT_EQ(special->type, VERTICAL);
  EXPECT_EQ(special->color, ItemColor::RED);
}

TEST(DropsMatcher, AWrongSwapChangesNothing) {
  LevelFixture game({"RGBY", "YBGR"});
  game.start();
  EXPECT_FALSE(game.swap(0, 0, 1, 0));
  EXPECT_EQ(game.rows(), (std::vector<std::string>{"RGBY", "YBGR"}));
}

// Every swap that the board accepts is offered, and no other; matches count up through a move.
TEST(DropsMoveHelper, OffersWhatTheBoardAccepts) {
  LevelFixture game(std::vector<std::string_view>(12, "............"));  // larger than the window
  game.config->numberOfItemColors = 5;
  game.start();
  game.settle();
  SeededRand player(1);
  int moves = 0, mixes = 0;
  do {
    std::vector<DropsBaseData> legal;
    game.level->moveHelper().getLegalSwaps(legal);
    std::size_t next = 0;
    game.field().forEachActiveCell([&](CellModel& cell) {
      for (const FieldCoord to : {FieldCoord{cell.x + 1, cell.y}, FieldCoord{cell.x, cell.y + 1}}) {
        if (!game.field().activeBoardArea.isCoordinateActive(to.x, to.y) ||
            !game.field().canSwap(cell.getCoordinate(), to))
          continue;
        DropsMatcher& matcher = game.level->matcher();
        const bool mixing = matcher.canSwapToMix(*cell.item, *game.drop(to.x, to.y));
        if (!mixing && !matcher.canSwapToCombo(cell.getCoordinate(), to)) continue;
        ASSERT_LT(next, legal.size());
        EXPECT_EQ(legal[next].moveFrom, cell.getCoordinate());
        EXPECT_EQ(legal[next].moveTo, to);
        EXPECT_EQ(legal[next].mix != MixType::NONE, mixing);
        mixes += mixing;
        ++next;
      }
    });
    EXPECT_EQ(next, legal.size());

    int cascade = 0;
    for (const ActionData& record : game.records())
      if (record.cascade > 0) {
        EXPECT_EQ(record.cascade, ++cascade);
      }
    ++moves;
  } while (game.playAnyMove(player));
  EXPECT_GE(moves, 50);
  EXPECT_GT(mixes, 0);
}

TEST(DropsMoveHelper, HintsAtTheMoveThatUsesASpecial) {
  for (const bool special : {false, true}) {
    LevelFixture game({"RRGCC", "CBRPB", "GGYBO", "COGPY"});
    if (special) game.put(1, 2, HORIZONTAL);
    game.start();
    ASSERT_EQ(game.level->moveHelper().getAllPossibleMove().size(), 2u);
    const std::optional<DropsBaseData> hint = game.level->moveHelper().getBestPossibleMove();
    EXPECT_TRUE(hint->moveFrom.isAt(2, special ? 3 : 1));
    EXPECT_EQ(hint->weight, special ? 200 : 0);
  }
}

// Five colours in the step of a knight: no two of a colour are near each other.
std::vector<std::string_view> deadlock() {
  return {"COGRPCOGR", "GRPCOGRPC", "PCOGRPCOG", "OGRPCOGRP", "RPCOGRPCO"};
}

TEST(ShuffleController, MovesPlainDropsUntilThereIsAMove) {
  LevelFixture game(deadlock());
  game.put(0, 0, STONE);
  game.put(4, 2, HORIZONTAL);
  game.put(7, 3, ANTI_MOVE);
  game.start();
  ASSERT_FALSE(game.level->moveHelper().hasPossibleComboOrMix());
  const std::vector<const ItemModel*> fixed{game.drop(0, 0), game.drop(4, 2), game.drop(7, 3)};
  game.settle();
  EXPECT_TRUE(game.level->moveHelper().hasPossibleComboOrMix());
  EXPECT_FALSE(ComboMaker::hasSimpleCombo(game.field()));
  EXPECT_EQ(fixed, (std::vector<const ItemModel*>{game.drop(0, 0), game.drop(4, 2), game.drop(7, 3)}));
  EXPECT_EQ(game.level->gdata().shuffle, 1);
  const std::vector<ActionData> shuffles = game.records(DropActionType::SHUFFLE);
  ASSERT_EQ(shuffles.size(), 1u);
  EXPECT_EQ(shuffles[0].lists->shuffleFrom.size(), 42u);
  EXPECT_EQ(shuffles[0].lists->shuffleTo.size(), 42u);
}

TEST(ShuffleController, GivesUpWhereNoArrangementHasAMove) {
  for (const std::vector<std::string_view>& rows :
       {std::vector<std::string_view>{"RG", "BO"}, {"RRR", "RRR"}}) {
    LevelFixture game(rows);
    game.start();
    game.level->shuffle().run();
    EXPECT_TRUE(game.level->gdata().shuffleError);
    EXPECT_EQ(game.level->gdata().shuffle, 0);
    EXPECT_EQ(game.level->endGame().typeEndGame(), EndGameType::END_GAME_NO_POSSIBLES);
  }
}

}  // namespace
}  // namespace ravelo
