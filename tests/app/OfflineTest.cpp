#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <memory>
#include <string>
#include <utility>

#include "BadServer.h"
#include "DiskWaits.h"
#include "HeadlessGame.h"
#include "account/lives/Lives.h"
#include "account/player/FwUser.h"
#include "engine/StandInNetwork.h"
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
#include "platform/input/Keyboard.h"
#include "screens/map/MapHooks.h"
#include "server/GameClient.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {

namespace {

// A build that can be played without its server, and the real server.
class OfflineTest : public testing::Test, public Lifetime {
 protected:
  void launch() { launch(server.address()); }
  // On a phone with a social network, a key answers the question whether the player logs in.
  void launch(const std::string& address, std::unique_ptr<NetworkExtension> network = {}, int answer = 0) {
    game.reset();
    _canMove = false;
    game = std::make_unique<HeadlessGame>(home.path, address, std::chrono::seconds(30), nullptr, goesOn,
                                          BINARY_DIR, std::move(network));
    Framework::addEventListener(ApplicationEventType::LOCK_GAME_FIELD_GUI,
                                listener([this](const Event& event) { _canMove = !event.data.toFlag(); }));
    if (answer == Key::ENTER) {  // he logs in, and has been the guest
      ASSERT_TRUE(game->tapAbove("btnFacebook") && game->tapAbove("btnGuest"));
    }
    ASSERT_TRUE(game->happens([&] {
      if (answer && !Framework::applicationIsReady()) game->pressButton(answer);
      return Framework::applicationIsReady();
    }));
  }
  void launchOnPhone(const std::string& address, int answer) {
    auto network = std::make_unique<StandInNetwork>();
    network->prove = [](const std::string& id) { return ServerProgram::proofOf(id + "|fb"); };
    launch(address, std::move(network), answer);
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
        [&] { return Framework::user().UserLevels[level].complete == (how == EndGameType::END_GAME_WIN); }));
    ASSERT_TRUE(game->happens([] { return PopupManager::onTop() != nullptr; }));
  }

  // What the server knows, asked by another window of the same player.
  Value known() {
    const auto identity = game->device->identity().id() + "|gst";
    if (_window.key.empty())
      _window.key = _window.setup({{"act", "loadUserAuthData"}, {"eid", identity}})["authKey"].toText();
    return _window.lobby("auth")["account"];
  }

  bool goesOn = true;  // without a server
  const TestFolder home;
  ServerProgram server{SHIPPED_CONTENT};
  std::unique_ptr<HeadlessGame> game;

 private:
  bool _canMove = false;
  GameClient _window{server, "another window"};
};

TEST_F(OfflineTest, WhatWasWonWithoutTheServerCountsWhenItIsBack) {
  launch();
  finishLevel(EndGameType::END_GAME_WIN);
  ASSERT_TRUE(game->happens([this] { return known()["Level"].toInt() == 2; }));

  server.close();
  launch();
  EXPECT_FALSE(HttpChecker::connectionAvailable());
  EXPECT_EQ(Framework::user().Level(), 2);
  finishLevel(EndGameType::END_GAME_WIN);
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
  finishLevel(EndGameType::END_GAME_WIN);
  finishLevel(EndGameType::END_GAME_SURRENDER);
  server.start();
  ASSERT_TRUE(game->happens([] { return Framework::userRegistered(); }));
  ASSERT_TRUE(game->happens([this] { return known()["UserLevels"]["2"]["repeat"].toInt() == 1; }));
  EXPECT_EQ(known()["Level"].toInt(), 2);
  ASSERT_TRUE(game->happens([] { return !Framework::user().useLocalLevels; }));
  ASSERT_TRUE(game->happens([] { return !Http::waitingSyncRequests(); }));
  EXPECT_EQ(Framework::user().Level(), 2);
}

// What was won counts for whoever has won it, where he has played, whoever comes in between.
TEST_F(OfflineTest, WinsWaitForTheirServerAndTheirPlayer) {
  launchOnPhone(server.address(), Key::BACK);
  server.close();
  launchOnPhone(server.address(), Key::BACK);
  finishLevel(EndGameType::END_GAME_WIN);
  EXPECT_EQ(Framework::user().Level(), 2);

  const ServerProgram other{SHIPPED_CONTENT};
  launchOnPhone(other.address(), Key::BACK);
  EXPECT_EQ(Framework::user().Level(), 1) << "another server, another game";

  server.start();
  launchOnPhone(server.address(), Key::ENTER);
  EXPECT_EQ(Framework::user().ExternalID(), "7|fb");
  EXPECT_EQ(Framework::user().Level(), 2) << "it was heard before the login";
}

TEST_F(OfflineTest, WinsFindTheirServerWhereverItsPlayersHaveMoved) {
  launch();
  server.close();
  launch();
  finishLevel(EndGameType::END_GAME_WIN);
  server.move();
  server.start();
  launch();
  EXPECT_EQ(Framework::user().Level(), 2);
}

TEST_F(OfflineTest, WinsFindTheirServerWithoutTheSettings) {
  launch();
  server.close();
  const auto settings = home.path / "documents/Ravelo/documents/settings.xml";
  for (const int level : {1, 2}) {
    launch();
    EXPECT_EQ(Framework::user().Level(), level);
    finishLevel(EndGameType::END_GAME_WIN);
    game.reset();
    std::filesystem::remove(settings);
  }
  server.start();
  launch();
  EXPECT_EQ(Framework::user().Level(), 3);
}

// Files that only had to outlive the game are empty after it.
TEST_F(OfflineTest, APowerCutCostsNoWin) {
  launch();
  for (const int level : {2, 3}) {  // the server hears only of the first win
    finishLevel(EndGameType::END_GAME_WIN);
    game.reset();
    server.close();
    for (const auto& file : std::filesystem::recursive_directory_iterator(home.path))
      if (file.path().filename() == "user.vo") std::filesystem::resize_file(file, 0);
    launch();
    EXPECT_EQ(Framework::user().Level(), level);
  }
}

// That of the local server never goes back with the player's, and a device may be ahead of a server
// elsewhere.
TEST_F(OfflineTest, NoLifeTakesLongerBecauseTheServersClockIsAnother) {
  launch();
  for (const std::string change : {"+ 12", "- 24"}) {
    server.close();
    launch();
    finishLevel(EndGameType::END_GAME_SURRENDER);
    server.edit("UPDATE clock SET now = now " + change + " * 3600");
    server.edit("UPDATE players SET lives = 3, life_time = (SELECT now FROM clock)");
    server.start();
    ASSERT_TRUE(
        game->happens([] { return !Framework::user().useLocalLives && Http::waitingSyncRequests() == 0; }));
    EXPECT_LT(Framework::user().Life(), 3);
    EXPECT_LE(Lives::instance().timeLeft(), 1800) << change;
  }
}

TEST_F(OfflineTest, NoUselessAnswerHoldsUpTheStart) {
  launch();
  finishLevel(EndGameType::END_GAME_WIN);
  ASSERT_TRUE(game->happens([this] { return known()["Level"].toInt() == 2; }));
  using Manner = BadServer::Manner;
  const std::pair<Manner, const char*> answers[] = {
      {Manner::SENDS_WEB_PAGE, ""}, {Manner::FAILS, "act=getGameData"}, {Manner::SENDS_GARBAGE, "ak="}};
  for (const auto& [manner, request] : answers) {
    BadServer bad(server);
    bad.misbehave(manner, request);
    launch(bad.address());
    EXPECT_EQ(Framework::user().Level(), 2) << request;
    game.reset();
  }
}

// In every build: whoever closes the game while it asks him to try again has seen his win.
TEST_F(OfflineTest, AWinThatNobodyHasHeardOfOutlivesTheGame) {
  goesOn = false;
  BadServer bad(server);
  launch(bad.address());
  bad.misbehave(BadServer::Manner::LOSES_ANSWER, "action=end_game");
  finishLevel(EndGameType::END_GAME_WIN);
  ASSERT_TRUE(game->happens([&] { return bad.badAnswers() > 0; }));
  bad.misbehave(BadServer::Manner::HANGS_UP, "");
  game->turns(30);
  launch();
  EXPECT_EQ(Framework::user().Level(), 2);
  EXPECT_EQ(known()["UserLevels"]["1"]["repeat"].toInt(), 1) << "it counts once";
}

// A slow disk would stop the picture for a tenth of a second each time.
TEST_F(OfflineTest, NoFrameWaitsForTheDisk) {
  for (const bool isServerThere : {true, false}) {
    if (!isServerThere) server.close();
    launch();
    const int all = DiskWaits::all, ofFrames = DiskWaits::ofThisThread;
    for (const auto how :
         {EndGameType::END_GAME_WIN, EndGameType::END_GAME_WIN, EndGameType::END_GAME_SURRENDER})
      finishLevel(how);
    EXPECT_EQ(DiskWaits::ofThisThread, ofFrames);
    EXPECT_LE(DiskWaits::all - all, 12);
  }
}

TEST_F(OfflineTest, AFullDeviceIsToldAndTriedAgain) {
  server.close();
  launch();
  ASSERT_TRUE(comesTo([] { return GameModelConfig::isLoaded(); }));
  const auto place = home.path / "documents/Ravelo/documents/waiting";
  std::filesystem::remove_all(place);
  std::ofstream(place) << "in the way";
  finishLevel(EndGameType::END_GAME_WIN);
  const auto box = HeadlessGame::textsOf({"ERROR", "DEVICE_IS_FULL", "BUTTON_TRY_AGAIN"});
  ASSERT_TRUE(game->happens([&] { return HeadlessGame::openBox() == box; }));
  std::filesystem::remove(place);
  ASSERT_TRUE(game->happens([&] {
    if (HeadlessGame::openBox() == box) game->pressButton();
    return std::filesystem::exists(place);
  }));
}

}  // namespace

}  // namespace ravelo
