#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "account/boosters/UserBoosters.h"
#include "board/boosters/BoosterBase.h"
#include "board/scene/ScenePlayer.h"
#include "engine/core/CommonVariables.h"
#include "match3/actions/ActionAnimator.h"
#include "match3/damage/DamageChain.h"
#include "match3/log/MovesLog.h"
#include "ui/UiTest.h"

namespace ravelo {
namespace {

// A level of all kinds of something, that goes on for long.
Value corpusLevel(const std::string& name) {
  Value level = Content::readLevel(SOURCE_DIR "/tests/levels/corpus/" + name + ".json")["settings"].clone();
  level.set("collectorTargets", Json::parse(R"([{"code": 10008, "count": 9999}])"));
  return level;
}

class BoostersTest : public UiTest {
 protected:
  BoostersTest() {
    CommonVariables::PowerUps() =
        Json::parse(R"([{"code": "gb_pick", "type": "in_game", "allowed_from_level": 8},
        {"code": "gb_bomb", "type": "in_game", "allowed_from_level": 25}])");
  }

  static int count(std::string_view booster) { return UserBoosters::getCountByName(booster); }
};

// On drops and blockers, in holes and beside the board, by mouse and by finger: the board changes and one is
// spent, or neither.
TEST_F(BoostersTest, NothingIsSpentUnlessItWorked) {
  const struct {
    std::string_view booster;
    std::int64_t finger;
  } cases[] = {{"gb_pick", PointerInput::MOUSE}, {"gb_pick", 0}, {"gb_bomb", 0}, {"gb_color_bomb", 0}};
  for (const auto& [booster, finger] : cases)
    for (const char* name : {"every_drop_on_the_board", "every_blocker_at_every_stage"}) {
      ScenePlayer player(*device, corpusLevel(name), 3);
      player.finger = finger;
      ASSERT_TRUE(player.waitForMove());
      const Match3Logic& level = player.scene->level();
      const FieldCoord corner = level.field().activeBoardArea.topLeft;
      const int moves = level.gameMode().movesLeft();
      int used = 0, idle = 0;
      for (int i = 0; i < 11 * 10 && !player.isOver; i += 3) {
        const FieldCoord cell{corner.x - 1 + i % 11, corner.y - 1 + i / 11};
        SCOPED_TRACE(std::string(booster) + " " + name + " at " + textOf(cell));
        own({booster});
        const std::string before = stateOf(level);
        player.use(booster, {cell});
        const bool isSpent = count(booster) == 2;
        ASSERT_EQ(player.scene->boosters().activeBooster() == nullptr, isSpent);
        player.scene->boosters().destroy();
        ASSERT_TRUE(player.waitForMove());
        ASSERT_EQ(stateOf(level) != before, isSpent);
        ++(isSpent ? used : idle);
      }
      EXPECT_GT(used, 10);
      EXPECT_GT(idle, 5);
      EXPECT_EQ(level.gameMode().movesLeft(), moves);
      EXPECT_EQ(level.movesLog().levelLog()["actions"].size(), static_cast<std::size_t>(used));
    }
}

TEST_F(BoostersTest, TwoNeighboursChangePlacesForGood) {
  ScenePlayer player(*device, corpusLevel("every_drop_on_the_board"), 3);
  ASSERT_TRUE(player.waitForMove());
  const FieldModel& field = player.scene->level().field();
  own({"gb_swap"});
  const FieldCoord from{0, 2}, to{1, 2};
  const ItemModel &first = *field.getItem(0, 2), &second = *field.getItem(1, 2);

  player.use("gb_swap", {from, from});  // taken back
  player.tap(from);
  player.tap({1, 3});  // no neighbour
  EXPECT_EQ(count("gb_swap"), 3);
  EXPECT_TRUE(player.scene->boosters().activeBooster());
  player.tap(to);
  EXPECT_FALSE(player.scene->boosters().activeBooster());
  EXPECT_FALSE(player.scene->weCanMove());
  seconds(1.4);
  EXPECT_EQ(count("gb_swap"), 3);  // they are still on their way
  seconds(0.2);
  EXPECT_EQ(count("gb_swap"), 2);
  EXPECT_EQ(first.coord(), to);
  EXPECT_EQ(second.coord(), from);
  ASSERT_TRUE(player.waitForMove());
  for (const CellModel& cell : field.cells()) {
    const auto view = player.scene->views().field().getItemFromCell(cell.x, cell.y);
    ASSERT_EQ(view != nullptr, cell.item != nullptr);
    EXPECT_TRUE(!view || view->isEqualWithData(cell.item->getFieldObjectData()));
  }
}

// A swap that brings nothing still takes its time, and no other booster comes between.
TEST_F(BoostersTest, TheBoardIsBusyUntilDropsHaveChangedPlaces) {
  ScenePlayer player(*device, ownLevel(), 3);
  ASSERT_TRUE(player.waitForMove());
  const Match3Logic& level = player.scene->level();
  std::vector<DropsBaseData> swaps;
  level.moveHelper().getLegalSwaps(swaps);
  const auto isQuiet = [&](const CellModel& model) {
    const FieldCoord cell = model.getCoordinate(), next{cell.x + 1, cell.y};
    return level.field().canSwap(cell, next) && std::ranges::none_of(swaps, [&](const DropsBaseData& swap) {
             return (swap.moveFrom.isSameCell(cell) && swap.moveTo.isSameCell(next)) ||
                    (swap.moveFrom.isSameCell(next) && swap.moveTo.isSameCell(cell));
           });
  };
  const auto quiet = std::ranges::find_if(level.field().cells(), isQuiet);
  ASSERT_NE(quiet, level.field().cells().end());
  const FieldCoord from = quiet->getCoordinate();
  own({"gb_swap", "gb_pick"});
  player.use("gb_swap", {from, {from.x + 1, from.y}});
  EXPECT_FALSE(player.scene->weCanMove());
  player.scene->boosters().onBoosterTouch("gb_pick");
  EXPECT_FALSE(player.scene->boosters().activeBooster());
  EXPECT_TRUE(player.waitForMove());
  EXPECT_TRUE(level.animator().isEmptyAnimations());
}

TEST_F(BoostersTest, ThePickHitsOnlyWhatLiesOnTop) {
  ScenePlayer player(*device, ownLevel(), 3);
  ASSERT_TRUE(player.waitForMove());
  Match3Logic& level = player.scene->level();
  const FieldCoord cell{4, 20};
  const auto pick = BoosterBase::create(*player.scene, "gb_pick");
  level.field().setBlockerToCell(cell.x, cell.y, level.models().createBlocker(ObjectType::ICE_1));
  EXPECT_EQ(pick->select(cell), std::vector{cell});
  level.field().transformDrop(*level.field().getItem(cell.x, cell.y), ObjectType::BUBBLE);
  EXPECT_TRUE(pick->select(cell).empty());
}

// What a press on its button does.
TEST_F(BoostersTest, ABoosterIsTakenPutAwayOrBought) {
  ScenePlayer player(*device, ownLevel(), 3);
  BoosterManager& boosters = player.scene->boosters();
  own({"gb_pick"});
  ASSERT_TRUE(player.waitForMove());
  player.playBestMove();
  boosters.onBoosterTouch("gb_pick");  // the board is busy
  EXPECT_FALSE(boosters.activeBooster());

  ASSERT_TRUE(player.waitForMove());
  player.press({4, 20});
  boosters.onBoosterTouch("gb_pick");
  EXPECT_TRUE(boosters.activeBooster());
  EXPECT_FALSE(player.scene->weCanMove());
  EXPECT_TRUE(player.selected());  // the mark stays until it is put away
  boosters.onBoosterTouch("gb_pick");
  EXPECT_FALSE(player.selected());
  EXPECT_FALSE(boosters.activeBooster());
  EXPECT_TRUE(player.scene->weCanMove());

  Framework::user().setLevel(24);
  boosters.onBoosterTouch("gb_bomb");  // comes with the next level
  EXPECT_TRUE(player.told.empty());
  Framework::user().setLevel(25);
  boosters.onBoosterTouch("gb_pick");
  boosters.onBoosterTouch("gb_bomb");
  EXPECT_EQ(player.told, std::vector<std::string>{"gb_bomb"});
  EXPECT_FALSE(boosters.activeBooster());
  EXPECT_EQ(count("gb_pick"), 3);

  player.scene->surrender();
  boosters.onBoosterTouch("gb_pick");
  EXPECT_FALSE(boosters.activeBooster());
}

TEST_F(BoostersTest, ALevelMayEndWithABoosterInHand) {
  const int children = Framework::stageStarling()->childCount();
  for (const double wait : {0., 0.5}) {
    ScenePlayer player(*device, ownLevel(), 3);
    ASSERT_TRUE(player.waitForMove());
    own({"gb_swap"});
    player.use("gb_swap", {{4, 22}});
    if (wait > 0) player.tap({4, 23});
    seconds(wait);
    player.scene.reset();
    EXPECT_EQ(count("gb_swap"), 3);  // what hasn't worked is not spent
  }
  seconds(2);
  EXPECT_EQ(Framework::stageStarling()->childCount(), children);
}

TEST_F(BoostersTest, AWinTakesTheBoosterOutOfHand) {
  ScenePlayer player(*device, ownLevel(), 3);
  ASSERT_TRUE(player.waitForMove());
  own({"gb_pick"});
  player.scene->boosters().onBoosterTouch("gb_pick");
  player.scene->makeWin();
  player.tap({4, 20});
  EXPECT_FALSE(player.scene->weCanMove());
  EXPECT_EQ(count("gb_pick"), 3);
}

}  // namespace
}  // namespace ravelo
