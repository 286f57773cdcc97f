#include <gtest/gtest.h>

#include <filesystem>
#include <string>

#include "engine/core/CommonVariables.h"
#include "engine/core/GameFacade.h"
#include "engine/level/GameModelConfig.h"
#include "engine/level/Userlevels.h"
#include "engine/player/FwUser.h"
#include "engine/setup/GameData.h"
#include "engine/start/Message.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/level/LevelInfo.h"
#include "platform/assets/AssetManager.h"
#include "screens/Lobby.h"
#include "screens/game/AnimationsPrimaryStarling.h"
#include "screens/game/GameField.h"
#include "screens/game/GoalDialogs.h"
#include "ui/ScreenRun.h"

namespace ravelo {
namespace {

// Levels on their screen, saved as frames/game_*.png.
class GamePictureTest : public testing::Test {
 protected:
  void SetUp() override {
    if (!std::filesystem::exists(BINARY_DIR "/packs/dialogs.pack"))
      GTEST_SKIP() << "the content is not built";
  }
  static void begin(int level) {
    GameData::init();
    CommonVariables::initializeVariables();
    Message::setDialogs([](const auto&...) { return true; });  // there is no server
    for (const auto pack : {"packs/ingame.pack", "packs/dialogs.pack"})
      ASSERT_EQ(Framework::assetManager().addPack(Folder(BINARY_DIR).read(pack).value_or("")), "");
    AnimationsPrimaryStarling::getInstance().show();
    Framework::user().setLastLevel(level);
    GameField::getInstance().show();
    const auto info = Userlevels::getLevelInfo(level);
    ASSERT_TRUE(info);
    GameField::getInstance().startGame(*info, [] {});
  }
};

TEST_F(GamePictureTest, ShowsLevels) {
  for (const int level : {1, 10, 12}) {
    ScreenRun game;
    begin(level);
    while (!MenuLevelInfoSB::getInstance().isVisible())  // the camera travels first
      game.turns(1);
    game.seconds(0.6);
    const auto name = "game_" + std::to_string(level);
    game.look(name + "_goal");
    MenuLevelInfoSB::getInstance().onCloseClicked();
    game.seconds(1);
    GameModelConfig::events().dispatchEventWith(Match3EventType::ADD_SCORE, 12480);
    game.seconds(0.5);
    game.look(name);
    GameField::getInstance().showWinNotice([] {});
    game.seconds(0.6);
    game.look(name + "_won");
    MenuInfoWonSB::getInstance().onCloseClicked();
    game.seconds(1);
    Message::setDialogs({});
    GameField::getInstance().showLevelWon({.level = level, .stars = 2, .score = 12480});
    game.seconds(0.5);
    game.look(name + "_end");
    GameField::getInstance().hide();
    EXPECT_FALSE(GameModelConfig::isLoaded());
  }
}

TEST_F(GamePictureTest, ShowsThatThereAreNoLives) {
  ScreenRun game;
  begin(1);
  Message::setDialogs({});
  GameFacade::initialize();
  Framework::user().Life = 0;
  Lobby::getInstance().displayLobby();
  game.seconds(0.5);
  game.look("no_lives");
  EXPECT_FALSE(GameModelConfig::isLoaded());
}

// Also while a level plays.
TEST_F(GamePictureTest, TheGameCanBeClosedAnyTime) {
  for (const double time : {0.1, 1.2, 5.0}) {
    ScreenRun game;
    begin(1);
    game.seconds(time);
  }
}

}  // namespace
}  // namespace ravelo
