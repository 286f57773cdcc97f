#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <memory>
#include <string>
#include <utility>

#include "HeadlessGame.h"
#include "account/friends/Friends.h"
#include "account/friends/SocialNetwork.h"
#include "account/player/FwUser.h"
#include "engine/StandInNetwork.h"
#include "engine/core/Framework.h"
#include "engine/level/GameModelConfig.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/start/MobilePreloader.h"
#include "match3/turn/EndGameController.h"
#include "match3/turn/Match3Logic.h"
#include "screens/map/MapContainer.h"
#include "server/GameClient.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {

namespace {

using Kind = NetworkExtension::Post::Kind;

// A phone with a social network, and the real server that knows it.
class OnANetwork : public testing::Test {
 protected:
  OnANetwork() { std::filesystem::remove_all(folder); }
  ~OnANetwork() override {
    game.reset();
    std::filesystem::remove_all(folder);
  }

  void launch() {
    game.reset();
    auto extension = std::make_unique<StandInNetwork>();
    extension->prove = [](const std::string& id) { return ServerProgram::proofOf(id + "|fb"); };
    network = extension.get();
    game = std::make_unique<HeadlessGame>(folder, server.address(), std::chrono::seconds(30), nullptr, false,
                                          BINARY_DIR, std::move(extension));
  }
  bool isReady() {
    return game->happens([] { return Framework::applicationIsReady(); });
  }

  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("ravelo_network_" + std::to_string(getpid()));
  ServerProgram server{SHIPPED_CONTENT};
  StandInNetwork* network = nullptr;
  std::unique_ptr<HeadlessGame> game;
};

TEST_F(OnANetwork, APlayerLogsInKeepsTheBetterGameAndSharesAWonLevel) {
  // He has come far on another phone, and a little way as a guest on this one.
  GameClient otherPhone(server, "another phone");
  otherPhone.enter();
  const auto proof = ServerProgram::proofOf("7|fb");
  otherPhone.setup(
      {{"act", "changeNetwork"}, {"ak", otherPhone.key}, {"eid", "7|fb"}, {"external_data", proof}});
  server.edit("UPDATE players SET level = 8");
  launch();
  ASSERT_TRUE(game->tapAbove("btnGuest"));
  ASSERT_TRUE(isReady());
  EXPECT_EQ(Framework::user().Level(), 1);
  network->isThere = false;
  SocialNetwork::changeNetwork("fb");
  const auto sorry =
      HeadlessGame::textsOf({"DONT_CONNECT_TO_FACEBOOK_TITLE", "DONT_CONNECT_TO_FACEBOOK_DESCRIPTION", "OK"});
  EXPECT_TRUE(game->happens([&] { return HeadlessGame::openBox() == sorry; }));
  game->pressButton();
  network->isThere = true;
  network->prove = [](const std::string&) { return "too old"; };
  SocialNetwork::changeNetwork("fb");
  EXPECT_TRUE(game->happens([&] { return HeadlessGame::openBox() == sorry; }));
  server.edit("UPDATE players SET level = 3 WHERE level = 1");

  launch();
  ASSERT_TRUE(game->tapAbove("btnFacebook"));
  ASSERT_TRUE(game->tapAbove("btnSocial"));
  ASSERT_TRUE(isReady());
  EXPECT_EQ(Framework::user().Level(), 8);
  EXPECT_EQ(Framework::user().ExternalID(), "7|fb");
  EXPECT_EQ(Framework::user().FirstName(), "Nina");
  ASSERT_TRUE(game->happens([] { return Friends::friendsLoaded(); }));
  EXPECT_EQ(Friends::allFriends(), (Friends::Ids{"8|fb", "9|fb"}));

  launch();
  ASSERT_TRUE(isReady()) << "whoever is logged in isn't asked again";
  EXPECT_EQ(Framework::user().Level(), 8);

  // He wins a level, and tells of it.
  Settings::setSetting("MODE", "PRODUCTION");
  const auto point = [] { return MapContainer::getInstance().getRoadPoint(8); };
  ASSERT_TRUE(game->happens([&] { return point() != nullptr; }));
  ASSERT_TRUE(game->happens([&] {
    if (game->tap("btn_play")) return false;
    if (!HeadlessGame::openBox().empty())
      PopupManager::onTop()->onBack();  // offers
    else if (point())
      game->tap(*point());
    return GameModelConfig::isLoaded();
  }));
  GameModelConfig::logic()->endGame().endGame(EndGameType::END_GAME_WIN);
  ASSERT_TRUE(game->happens([&] {
    game->tap("btn_play");
    return HeadlessGame::shown() == "MenuLevelWonSB";
  }));
  ASSERT_TRUE(game->opens("MenuLevelWonSB"));
  ASSERT_TRUE(game->tap("btn_share"));
  ASSERT_TRUE(game->happens([&] {  // a promotion may have invited friends before
    return !network->posts.empty() && network->posts.back().kind == Kind::STORY;
  }));
  EXPECT_EQ(network->posts.back().parameters["level"].toText(), "8");
  EXPECT_NE(network->posts.back().parameters["score"].toText(), "");

  ASSERT_TRUE(game->tap("btn_invite"));
  ASSERT_TRUE(game->happens([] { return !Friends::invitedFriends().empty(); }));
  EXPECT_EQ(network->posts.back().kind, Kind::INVITATION);
}

}  // namespace

}  // namespace ravelo
