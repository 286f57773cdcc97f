#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "account/billing/DepositsList.h"
#include "account/boosters/UserBoosters.h"
#include "board/view/GameViewConfig.h"
#include "match3/modes/GameModeBase.h"
#include "platform/display/TouchRouter.h"
#include "screens/ScreenPlayer.h"
#include "ui/ScreenRun.h"
#include "ui/layout/SBuilder.h"

namespace ravelo {
namespace {

// Boosters on the levels on which they are new, saved as frames/booster_*.png.
TEST(BoosterPictures, ShowNewBoosters) {
  if (!std::filesystem::exists(BINARY_DIR "/packs/dialogs.pack")) GTEST_SKIP() << "the content is not built";
  const struct {
    int level;
    const char *booster, *slot;
    std::vector<FieldCoord> cells;
  } cases[] = {{8, "gb_pick", "booster_1", {{4, 20}}},
               {21, "gb_swap", "booster_2", {{4, 20}, {5, 20}}},
               {25, "gb_bomb", "booster_3", {{4, 20}}},
               {35, "gb_color_bomb", "booster_4", {{4, 20}}}};
  for (const auto& [level, booster, slot, cells] : cases) {
    ScreenRun game;
    game.addPacks({"ingame", "dialogs"});
    ScreenPlayer player(*game.device);
    game.device->topLayer().stop();
    Framework::user().setLevel(level);
    Framework::user().items().parse(
        Value::list({Value::map({{"id", 1}, {"subcode", booster}, {"amount", 3}})}));
    player.putOwnLevel(level);
    ASSERT_TRUE(player.begin(level));
    ASSERT_TRUE(player.waitForBoard());
    game.seconds(0.6);  // the goal has just gone
    const auto touch = [&game](PointerInput::Kind kind, Point place) {
      game.device->touches().push({.kind = kind, .position = place});
      game.turns(1);
    };
    const auto click = [&](Point place) {
      touch(PointerInput::Kind::MOVE, place);
      touch(PointerInput::Kind::DOWN, place);
      touch(PointerInput::Kind::UP, place);
    };
    const auto screen = GameField::getInstance().MC();
    click(elementOf(screen, std::string("booster_panel|") + slot)->toStage({}));
    const FieldCoord corner = GameModelConfig::logic()->field().activeBoardArea.topLeft;
    const auto placeOf = [corner](FieldCoord cell) {
      return Point{352 + (cell.x - corner.x) * 64. + 32, 72 + (cell.y - corner.y) * 64. + 32};
    };
    for (std::size_t i = 0; i < cells.size(); ++i) {
      touch(PointerInput::Kind::MOVE, placeOf(cells[i]));
      game.seconds(0.7);
      game.look(std::string("booster_") + booster + "_aimed" + std::to_string(i));
      click(placeOf(cells[i]));
    }
    for (int i = 0; i < 6; ++i) {
      game.seconds(0.15);
      game.look(std::string("booster_") + booster + "_used" + std::to_string(i));
    }
    game.seconds(0.7);  // drops that change places take their time
    EXPECT_EQ(UserBoosters::getCountByName(booster), 2) << booster;
  }
}

// What is offered when the moves are gone, saved as frames/offer_*.png.
TEST(BoosterPictures, ShowOffers) {
  if (!std::filesystem::exists(BINARY_DIR "/packs/dialogs.pack")) GTEST_SKIP() << "the content is not built";
  const struct {
    const char* name;
    int level, coins, offers;
    const char* payer;
  } cases[] = {{"first", 12, 100, 1, "not_payer"},
               {"third", 24, 100, 3, "not_payer"},
               {"extra", 12, 2, 1, "not_payer"},
               {"discount", 29, 2, 1, "payer"}};
  for (const auto& [name, level, coins, offers, payer] : cases) {
    ScreenRun game;
    game.addPacks({"ingame", "dialogs"});
    ScreenPlayer player(*game.device);
    game.device->topLayer().stop();
    DepositsList::saveDepositsList(
        Json::parse(Folder(SOURCE_DIR "/content/data").read("products.json").value()));
    Framework::user().setLevel(level);
    Framework::user().Money = coins;
    Framework::user().setPayerStatus(payer);
    ASSERT_TRUE(player.begin(level));
    ASSERT_TRUE(player.waitForBoard());
    game.turns(5);
    for (int i = 0; i < offers; ++i)
      GameField::getInstance().showOutOfMoves();
    game.seconds(1.5);
    game.look(std::string("offer_") + name);
  }
}

}  // namespace
}  // namespace ravelo
