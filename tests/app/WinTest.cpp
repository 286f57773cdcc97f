#include <gtest/gtest.h>

#include <filesystem>
#include <memory>
#include <string>

#include "HeadlessGame.h"
#include "account/player/FwUser.h"
#include "board/scene/BubbleMain.h"
#include "engine/core/Framework.h"
#include "engine/core/GameFacade.h"
#include "engine/events/GameState.h"
#include "match3/board/FieldModel.h"
#include "match3/bots/Bots.h"
#include "match3/modes/GameModeBase.h"
#include "match3/random/SeededRand.h"
#include "platform/device/TestFolder.h"
#include "screens/game/GameField.h"
#include "screens/map/MapHooks.h"
#include "server/GameClient.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {
namespace {

// A newcomer in the first level, who follows the hints until the goal is reached.
class Winner {
 public:
  explicit Winner(const ServerProgram& server, bool canPlayOffline = false)
      : _server(server), _canPlayOffline(canPlayOffline) {
    launch();
  }

  void launch() {
    game.reset();
    game = std::make_unique<HeadlessGame>(_folder, _server.address(), std::chrono::seconds(30), nullptr,
                                          _canPlayOffline);
    EXPECT_TRUE(game->happens([] { return Framework::applicationIsReady(); }));
  }
  // The next game finds what a killed one leaves behind: the files as they are in this very moment.
  void kill() {
    const auto left = _home.path / "left";
    std::filesystem::copy(_folder, left, std::filesystem::copy_options::recursive);
    game.reset();
    _folder = left;
  }
  void reachGoal() {
    SeededRand random(1);
    EXPECT_TRUE(game->happens([&] {
      auto* scene = GameField::getInstance().scene();
      if (PopupManager::onTop()) game->pressButton();
      if (!scene || !scene->weCanMove()) return scene && scene->level().gameMode().isWin();
      if (const auto move = Bots::followHint(scene->level(), random)) {
        const auto& field = scene->level().field();
        scene->level().makeSwap(*field.getCell(move->moveFrom)->item, *field.getCell(move->moveTo)->item);
      }
      return false;
    }));
  }
  static std::string result() {
    const auto first = Framework::user().UserLevels[1];
    return "level " + std::to_string(Framework::user().Level()) + ", " + std::to_string(first.star) +
           " stars, " + std::to_string(first.score) + " points, " + std::to_string(Framework::user().Life()) +
           " lives";
  }

  std::unique_ptr<HeadlessGame> game;

 private:
  const TestFolder _home;
  std::filesystem::path _folder = _home.path / "game";
  const ServerProgram& _server;
  const bool _canPlayOffline;
};

TEST(WonLevel, CountsHoweverTheGameEnds) {
  const ServerProgram server(SHIPPED_CONTENT);
  const struct {
    int turns;
    bool isKilled, canPlayOffline;
  } cases[] = {{0, true, false}, {0, false, false}, {40, true, false}, {40, false, true}, {0, true, true}};
  for (const auto& [turns, isKilled, canPlayOffline] : cases) {
    SCOPED_TRACE(std::to_string(turns) + (isKilled ? " turns, killed" : " turns, closed") +
                 (canPlayOffline ? ", in a build that goes on without a server" : ""));
    Winner player(server, canPlayOffline);
    player.reachGoal();
    player.game->turns(turns);
    const auto result = Winner::result();
    EXPECT_TRUE(result.starts_with("level 2") && result.ends_with("5 lives")) << result;
    if (isKilled) player.kill();
    player.launch();
    EXPECT_EQ(Winner::result(), result);
  }
}

// The avatar walks to the new level until it has arrived there once.
TEST(WonLevel, IsShownOnTheMapAtTheNextStart) {
  const ServerProgram server(SHIPPED_CONTENT);
  Winner player(server);
  player.reachGoal();
  const auto isWalking = [] { return PopupManager::isMovedAvatarOnMapToTarget(); };
  for (int start = 0; start < 2; ++start) {
    player.launch();
    EXPECT_TRUE(player.game->happens(isWalking)) << start;
  }
  EXPECT_TRUE(player.game->happens([&] {
    if (PopupManager::onTop()) player.game->pressButton();
    return !isWalking();
  }));
  player.game->turns(100);
  player.game->pressButton();  // a hint says that the level is waiting
  EXPECT_TRUE(player.game->opens("MenuLevelStartSB"));
  player.launch();
  player.game->turns(100);
  EXPECT_FALSE(isWalking());
}

TEST(WonLevel, IsWonForWhoeverLeavesItsFinale) {
  const ServerProgram server(SHIPPED_CONTENT);
  Winner player(server);
  player.reachGoal();
  const auto result = Winner::result();
  GameField::getInstance().scene()->surrender();
  EXPECT_TRUE(player.game->happens([] { return HeadlessGame::openBox() == "MenuLevelWonSB"; }));
  EXPECT_EQ(Winner::result(), result);
}

}  // namespace
}  // namespace ravelo
