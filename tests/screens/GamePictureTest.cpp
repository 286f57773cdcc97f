#include <gtest/gtest.h>

#include <string>

#include "engine/core/GameFacade.h"
#include "engine/level/LocationList.h"
#include "match3/events/Match3EventDispatcher.h"
#include "platform/assets/AssetManager.h"
#include "screens/Lobby.h"
#include "screens/ScreenPlayer.h"
#include "screens/game/GameField.h"
#include "screens/tutorial/TutorialMask.h"
#include "ui/ScreenRun.h"
#include "ui/scene/SceneStarling.h"

namespace ravelo {
namespace {

// Levels on their screen, saved as frames/game_*.png. The game is closed while they are up.
class GamePictureTest : public testing::Test {
 protected:
  void SetUp() override {
    if (!std::filesystem::exists(BINARY_DIR "/packs/dialogs.pack"))
      GTEST_SKIP() << "the content is not built";
  }
};

TEST_F(GamePictureTest, ShowsLevelsInWindowsOfEveryShape) {
  const struct {
    int level, width, height;
  } cases[] = {{1, 960, 720},   {10, 1280, 720}, {12, 1280, 720},
               {15, 1280, 720}, {18, 1560, 720}, {3, 600, 1000}};
  for (const auto& [level, width, height] : cases) {
    ScreenRun game(width, height);
    game.addPacks({"ingame", "dialogs"});
    ScreenPlayer player(*game.device);
    ASSERT_TRUE(player.begin(level));
    while (!PopupManager::onTop())  // the camera travels first
      game.turns(1);
    game.seconds(0.6);
    const auto name = "game_" + std::to_string(level);
    game.look(name + "_goal");
    PopupManager::onTop()->onBack();
    GameModelConfig::events().dispatchEventWith(Match3EventType::ADD_SCORE, 12480);
    game.seconds(6.5);  // a hint comes
    game.look(name);
    GameField::getInstance().showWinNotice([] {});
    game.seconds(0.6);
    game.look(name + "_won");
    PopupManager::onTop()->onBack();
    game.seconds(1);
    Message::setDialogs({});
    GameField::getInstance().showLevelWon({.level = level, .stars = 2, .score = 12480});
    game.seconds(0.5);
    game.look(name + "_end");
    EXPECT_TRUE(GameModelConfig::isLoaded());
  }
}

// Of all channels, from 0 to 255, in the upper half: below, the animals beside the board move.
double meanDifference(const Bitmap& one, const Bitmap& other) {
  double sum = 0;
  const int count = one.width() * one.height() / 2 * 4;
  for (int i = 0; i < count; ++i)
    sum += std::abs(one.pixels()[i] - other.pixels()[i]);
  return sum / count;
}

// Letters, pictures, what the game has drawn itself: all are there again, and the level goes on.
TEST_F(GamePictureTest, SurvivesThatThePhoneTakesItsPictures) {
  ScreenRun game;
  game.addPacks({"ingame", "dialogs"});
  ScreenPlayer player(*game.device);
  ASSERT_TRUE(player.begin(12));
  ASSERT_TRUE(player.waitForBoard());
  game.seconds(1);
  const auto check = [&game](const char* name) {
    const Bitmap before = game.look(name);
    const std::size_t bytes = game.device->renderer().statistics().textureBytes;
    game.loseGraphics();
    game.turns(1);
    EXPECT_LT(meanDifference(before, game.look(std::string(name) + "_again")), 0.3) << name;
    EXPECT_LE(game.device->renderer().statistics().textureBytes, bytes);
  };
  check("lost_level");
  SceneStarling::castDo({SceneLayer::PRIMARY, SceneLayer::PRIMARY_OVER}, SceneStarling::BLUR);
  game.turns(1);
  check("lost_cast");
  SceneStarling::castUndo();
  const auto mask = std::make_shared<TutorialMask>();
  mask->cuteCircleByTarget(GameField::getInstance().MC(), 0.3);
  SceneStarling::showChild(mask);
  game.turns(2);
  check("lost_tutorial");
  mask->leave();
  for (int turn = 0; turn < 100; ++turn)
    player.playOn();
  EXPECT_FALSE(player.isOver());
}

// Each level before its first move, saved as frames/level_*.png, so that levels can be compared.
TEST_F(GamePictureTest, ShowsEveryLevel) {
  ScreenRun game;
  game.addPacks({"ingame", "dialogs", "place_2", "place_3", "place_4"});
  ScreenPlayer player(*game.device);
  auto& map = LocationList::getInstance();
  map.initList(CommonVariables::Locations());
  for (int level = 1; level <= map.lastWorldLevel(4); ++level) {
    SCOPED_TRACE(level);
    ASSERT_TRUE(player.begin(level));
    ASSERT_TRUE(player.waitForBoard());
    game.seconds(1);
    EXPECT_EQ(game.countMissing(game.look("level_" + std::to_string(level))), 0);
    GameField::getInstance().hide();
  }
}

}  // namespace
}  // namespace ravelo
