#include <gmock/gmock.h>

#include <string>

#include "account/levels/Userlevels.h"
#include "account/player/FwUser.h"
#include "engine/core/CommonVariables.h"
#include "engine/settings/Settings.h"
#include "engine/setup/GameData.h"
#include "engine/transport/Time.h"
#include "match3/level/LevelInfo.h"
#include "platform/display/Layer.h"
#include "platform/display/TouchRouter.h"
#include "screens/shop/MenuGetLifeSB.h"
#include "screens/start_end/LevelDialogs.h"
#include "screens/start_end/MenuLastLevelCompleteSB.h"
#include "screens/start_end/ScoreList.h"
#include "ui/ScreenRun.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {
namespace {

using testing::ElementsAre;

TEST(ScoreList, PutsTheStarsBeforeEqualScoresAndThePlayerBeforeFriends) {
  const auto order = [](std::vector<ScoreListSB::Entry> friends, int mine) {
    std::vector<std::string> ids;
    for (const auto& entry : ScoreListSB::merge(std::move(friends), {"me", mine}, {1000, 2000, 3000}))
      ids.push_back(entry.id);
    return ids;
  };
  EXPECT_THAT(order({}, 0), ElementsAre("bot_3", "bot_2", "bot_1"));
  EXPECT_THAT(order({}, 2000), ElementsAre("bot_3", "bot_2", "me", "bot_1"));
  EXPECT_THAT(order({{"a", 3500}, {"b", 2500}, {"me", 9000}, {"c", 500}}, 2500),
              ElementsAre("a", "bot_3", "me", "b", "bot_2", "bot_1", "c"));
}

// Every dialog of a level, hard ones and soft ones, in windows of every shape; each leads where it says.
TEST(LevelDialogsPicture, LeadWhereTheySay) {
  for (const auto& [width, height] : {std::pair{960, 720}, std::pair{1280, 720}, std::pair{1560, 720}}) {
    ScreenRun game(width, height);
    game.addPacks({"ingame", "dialogs", "map"});
    GameData::init();
    CommonVariables::initializeVariables();
    Userlevels::winLevel(12, 45000, 2, 0, 0, 0);
    auto& user = Framework::user();
    user.setLevel(30);

    std::string way;
    const LevelDialogs::Ways ways{
        .play = [&] { way = "play"; },
        .toMap = [&] { way = "map"; },
        .toMapAfterLoss = [&] { way = "map after loss"; },
        .toNextLevel = [&] { way = "next"; },
    };
    const auto look = [&, shape = std::to_string(width)](const std::string& name) {
      game.seconds(name.starts_with("won") ? 7 : 0.6);
      game.look("level_" + name + "_" + shape);
      return PopupManager::current();
    };

    LevelDialogs::offerLevel(12, ways);
    look("start")->onDefault();
    EXPECT_EQ(way, "play");
    way.clear();
    LevelDialogs::offerLevel(20, ways);  // a hard one
    look("start_hard")->onBack();
    EXPECT_EQ(way, "");
    LevelDialogs::showWon({.level = 12, .stars = 3, .score = 45000}, ways);
    look("won")->onDefault();
    EXPECT_EQ(way, "next");
    LevelDialogs::showWon({.level = 20, .stars = 1, .score = 21000}, ways);
    look("won_hard")->onBack();
    EXPECT_EQ(way, "map");
    user.LifeTime = static_cast<int>(Time::serverUnixTime());
    user.Life = 0;
    LevelDialogs::showLost(12, ways);
    look("lost")->onDefault();
    EXPECT_TRUE(std::dynamic_pointer_cast<MenuGetLifeSB>(PopupManager::current()));
    look("lives")->onBack();
    look("lost_again")->onBack();
    EXPECT_EQ(way, "map after loss");
    LevelDialogs::askToQuit([&] { way = "quit"; });
    look("quit")->onDefault();
    EXPECT_EQ(way, "map after loss");
    LevelDialogs::showEndOfRoad();
    look("end")->onBack();
    game.seconds(0.5);
    EXPECT_FALSE(PopupManager::isNowPopupDisplayed());
  }
}

// Whatever steps in front of them, until the player leaves them himself.
TEST(LevelDialogsPicture, KeepTheBoostersThatWereChecked) {
  ScreenRun game;
  game.addPacks({"ingame", "dialogs", "map"});
  GameData::init();
  CommonVariables::initializeVariables();
  auto& user = Framework::user();
  user.setLevel(30);
  user.items().parse(Value::list({Value::map({{"id", 1}, {"subcode", "sb_fly"}, {"amount", 2}})}));

  const auto boostersOf = [&](bool isChecked) {
    LevelDialogs::offerLevel(12, {.play = [] {}});
    game.seconds(0.6);
    const auto dialog = std::static_pointer_cast<UIContainerSB>(PopupManager::current());
    const Point place =
        game.device->gameLayer()->toWindow(dialog->getDialogElement("booster_panel|booster_1")->toStage({}));
    for (const auto kind : {PointerInput::Kind::DOWN, PointerInput::Kind::UP}) {
      if (isChecked) game.device->touches().push({.kind = kind, .position = place});
      game.turns(2);
    }
    const auto shop = PopupManager::showPopup<MenuLastLevelCompleteSB>();
    game.seconds(0.6);
    shop.close();
    game.seconds(0.6);
    PopupManager::current()->onDefault();
    return Userlevels::lastLevelInfo()->startBoosters;
  };
  EXPECT_THAT(boostersOf(true), ElementsAre("sb_fly"));
  EXPECT_THAT(boostersOf(false), ElementsAre()) << "a new choice";
}

}  // namespace
}  // namespace ravelo
