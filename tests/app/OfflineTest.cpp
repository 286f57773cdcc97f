#include <gtest/gtest.h>

#include <memory>
#include <string>

#include "HeadlessGame.h"
#include "account/player/FwUser.h"
#include "engine/core/Framework.h"
#include "engine/core/GameFacade.h"
#include "engine/events/ApplicationEventType.h"
#include "engine/events/GameState.h"
#include "engine/level/GameModelConfig.h"
#include "engine/log/Debug.h"
#include "engine/transport/Http.h"
#include "engine/transport/HttpChecker.h"
#include "match3/modes/GameModeBase.h"
#include "match3/turn/EndGameController.h"
#include "match3/turn/Match3Logic.h"
#include "platform/device/TestFolder.h"
#include "screens/map/MapHooks.h"
#include "server/GameClient.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {

namespace {

// A build that can be played without its server, and the real server.
class OfflineTest : public testing::Test, public Lifetime {
 protected:
  void launch() {
    game.reset();
    _canMove = false;
    game =
        std::make_unique<HeadlessGame>(home.path, server.address(), std::chrono::seconds(30), nullptr, true);
    Framework::addEventListener(ApplicationEventType::LOCK_GAME_FIELD_GUI,
                                listener([this](const Event& event) { _canMove = !event.data.toFlag(); }));
    ASSERT_TRUE(game->happens([] { return Framework::applicationIsReady(); }));
  }

  // Presses what is in the way until something is so.
  testing::AssertionResult comesTo(const std::function<bool()>& condition) {
    return game->happens([&] {
      if (condition()) return true;
      if (HeadlessGame::openBox() == "MenuGetLifeSB" || HeadlessGame::openBox() == "WheelDialogSB")
        game->tap("BTN_CLOSE") || game->tap("btn_close");
      else if (PopupManager::onTop())
        game->pressButton();
      else if (GameFacade::model()->state() == GameState::LOBBY)
        MapHooks::get().openLevel(Framework::user().Level());
      return false;
    });
  }

  void finishLevel(EndGameType how) {
    ASSERT_TRUE(comesTo([this] {
      return _canMove && GameModelConfig::isLoaded() && !GameModelConfig::logic()->endGame().isGameFinished();
    }));
    const int level = Framework::user().LastLevel();
    GameModelConfig::logic()->endGame().endGame(how);
    ASSERT_TRUE(game->happens(
        [&] { return Framework::user().UserLevels[level].complete == (how == EndGameType::WIN); }));
    ASSERT_TRUE(game->happens([] { return PopupManager::onTop() != nullptr; }));
  }

  // What the server knows, asked by another window of the same player.
  Value known() {
    const auto identity = game->device->identity().id() + "|gst";
    if (_window.key.empty())
      _window.key = _window.setup({{"act", "loadUserAuthData"}, {"eid", identity}})["authKey"].toText();
    return _window.lobby("auth")["account"];
  }

  const TestFolder home;
  ServerProgram server{SHIPPED_CONTENT};
  std::unique_ptr<HeadlessGame> game;

 private:
  bool _canMove = false;
  GameClient _window{server, "another window"};
};

TEST_F(OfflineTest, WhatWasWonWithoutTheServerCountsWhenItIsBack) {
  launch();
  finishLevel(EndGameType::WIN);
  ASSERT_TRUE(game->happens([this] { return known()["Level"].toInt() == 2; }));

  server.close();
  launch();
  EXPECT_FALSE(HttpChecker::connectionAvailable());
  EXPECT_EQ(Framework::user().Level(), 2);
  finishLevel(EndGameType::WIN);
  EXPECT_EQ(Framework::user().Level(), 3);
  EXPECT_EQ(Framework::user().Life(), 5) << "a win gives its life back";

  // The game is closed and opened again before the server is back.
  launch();
  EXPECT_EQ(Framework::user().Level(), 3);
  server.start();
  ASSERT_TRUE(game->happens([this] { return known()["UserLevels"]["2"]["complete"].toInt() == 1; }));
  const auto account = known();
  EXPECT_EQ(account["Level"].toInt(), 3);
  EXPECT_EQ(account["UserLevels"]["2"]["score"].toInt(), Framework::user().UserLevels[2].score);
  ASSERT_TRUE(game->happens([] { return !Framework::user().useLocalLevels; }));
  EXPECT_EQ(Framework::user().Level(), 3);

  launch();
  EXPECT_EQ(Framework::user().Level(), 3);
  EXPECT_EQ(Framework::user().Money(), account["Money"].toInt());
}

TEST_F(OfflineTest, WhoHasNeverMetTheServerIsKnownToItLater) {
  server.close();
  launch();
  finishLevel(EndGameType::WIN);
  finishLevel(EndGameType::SURRENDER);
  server.start();
  ASSERT_TRUE(game->happens([] { return Framework::userRegistered(); }));
  ASSERT_TRUE(game->happens([this] { return known()["UserLevels"]["2"]["repeat"].toInt() == 1; }));
  EXPECT_EQ(known()["Level"].toInt(), 2);
  ASSERT_TRUE(game->happens([] { return !Framework::user().useLocalLevels; }));
  ASSERT_TRUE(game->happens([] { return !Http::waitingSyncRequests(); }));
  EXPECT_EQ(Framework::user().Level(), 2);
}

}  // namespace

}  // namespace ravelo
