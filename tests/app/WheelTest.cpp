#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "BadServer.h"
#include "HeadlessGame.h"
#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "account/wheel/WheelController.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/transport/Http.h"
#include "platform/display/Container.h"
#include "screens/map/MapHooks.h"
#include "server/GameClient.h"
#include "ui/dialogs/PopupManager.h"
#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

namespace {

// A player who is old enough for the wheel of fortune, and the real server.
class WheelOfTheGame : public testing::Test {
 protected:
  void SetUp() override {
    std::filesystem::remove_all(folder);
    start();
    realServer.edit("UPDATE players SET level = 3, coins = 100");
    start();
    PopupManager::hideAllPopups();
    Framework::user().setLevel(WheelController::AVAILABLE_FROM_LEVEL);
    ASSERT_TRUE(MapHooks::get().tryShowWheel());
    ASSERT_FALSE(MapHooks::get().tryShowWheel()) << "by itself it opens once a day";
  }
  void TearDown() override {
    game.reset();
    std::filesystem::remove_all(folder);
  }
  void start() {
    game.reset();
    game = std::make_unique<HeadlessGame>(folder, server.address());
    ASSERT_TRUE(happens([] { return Framework::applicationIsReady() && !Http::waitingSyncRequests(); }));
  }

  testing::AssertionResult happens(const std::function<bool()>& condition) {
    return game->happens(condition);
  }
  static bool isSeen(std::string_view element) {
    const auto dialog = std::dynamic_pointer_cast<UIContainerSB>(PopupManager::current());
    const auto node = dialog && dialog->MC() ? dialog->getDialogElement(element) : nullptr;
    return node && node->isVisible();
  }
  static int coins() { return static_cast<int>(Framework::user().Money()); }

  void open() {
    if (HeadlessGame::shown().empty()) MapHooks::get().openWheel();
    ASSERT_TRUE(game->opens("WheelDialogSB"));
  }
  // What the player sees is what the server knows.
  void expectAgreement() {
    ASSERT_TRUE(happens([] { return !Http::waitingSyncRequests(); }));
    const auto money = coins();
    const auto boosters = Framework::user().PowerUpsCount();
    bool isAnswered = false;
    CommonVariables::MainApp().callLobby("auth", {}, [&](const Value& answer) {
      EXPECT_EQ(answer["account"]["Money"].toInt(), money);
      int owned = 0;
      for (const auto& item : answer["account"]["items"].items())
        if (item["code"].toText() == "powerup") owned += item["amount"].toInt();
      EXPECT_EQ(owned, boosters);
      isAnswered = true;
    });
    ASSERT_TRUE(happens([&] { return isAnswered; }));
  }

  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("ravelo_wheel_" + std::to_string(getpid()));
  ServerProgram realServer;
  BadServer server{realServer};
  std::unique_ptr<HeadlessGame> game;
};

TEST_F(WheelOfTheGame, BringsAPrizeForNothingAndMoreForCoins) {
  open();
  ASSERT_TRUE(game->tap("btn_free"));
  ASSERT_TRUE(happens([] { return isSeen("panel_reward"); }));
  ASSERT_TRUE(happens([this] { return game->tap("btn_claim"); }));
  EXPECT_EQ(coins(), 100);
  expectAgreement();

  EXPECT_FALSE(isSeen("btn_free"));
  game->pressButton();  // a stray key spends nothing
  EXPECT_FALSE(WheelController::instance().isStopping());
  ASSERT_TRUE(game->tap("btn_buy"));
  EXPECT_EQ(coins(), 90) << "the price is seen to go at once";
  ASSERT_TRUE(happens([] { return isSeen("btn_collect"); }));
  game->pressButton();
  EXPECT_EQ(coins() % 500, 90);
  expectAgreement();

  Framework::user().Money = 9;
  ASSERT_TRUE(game->tap("btn_buy"));
  EXPECT_TRUE(game->opens("MenuShopPacksSB"));
}

// Closed with the answer still to come, while the wheel stops, and before the prize.
TEST_F(WheelOfTheGame, LosesNoPrizeHoweverItIsClosed) {
  const std::function<bool()> moments[] = {[] { return true; },
                                           [] { return !WheelController::instance().isStopping(); },
                                           [] { return isSeen("panel_reward"); }};
  for (int turn = 0; turn < 6; ++turn) {
    open();
    ASSERT_TRUE(game->tap(turn == 0 ? "btn_free" : "btn_buy")) << turn;
    ASSERT_TRUE(happens(moments[turn % 3]));
    PopupManager::current()->onBack();
    ASSERT_TRUE(game->opens(""));
    expectAgreement();
  }
}

TEST_F(WheelOfTheGame, OutlivesItsServer) {
  open();
  server.misbehave(BadServer::Manner::LOSES_ANSWER, "stop_wheel");
  ASSERT_TRUE(game->tap("btn_free"));
  ASSERT_TRUE(game->opens("MenuConnectionProblemSB"));
  server.behave();
  game->pressButton();
  ASSERT_TRUE(happens([] { return isSeen("btn_claim"); })) << "it is still the same free turn";
  game->pressButton();
  expectAgreement();

  // Another device has spent the coins meanwhile.
  realServer.edit("UPDATE players SET coins = 5");
  ASSERT_TRUE(game->tap("btn_buy"));
  ASSERT_TRUE(game->opens("MenuMessageErrorSB"));
  EXPECT_EQ(HeadlessGame::openBox(), HeadlessGame::textsOf({"ERROR", "WHEEL_REFUSED", "OK"}));
  EXPECT_EQ(coins(), 5);
  game->pressButton();
  EXPECT_TRUE(happens([] { return isSeen("btn_buy"); }));

  // An account comes while the server ponders a turn that it will refuse without another one.
  realServer.edit("UPDATE players SET coins = 70");
  Framework::user().Money = 70;
  server.misbehave(BadServer::Manner::FAILS, "stop_wheel");
  ASSERT_TRUE(game->opens("WheelDialogSB"));
  CommonVariables::MainApp().updateUserData();
  ASSERT_TRUE(game->tap("btn_buy"));
  ASSERT_TRUE(happens([this] {
    if (HeadlessGame::shown() == "MenuConnectionProblemSB") game->pressButton();
    return HeadlessGame::shown() == "MenuMessageErrorSB";
  }));
  ASSERT_TRUE(happens([] { return !Http::waitingSyncRequests(); }));
  EXPECT_EQ(coins(), 70);
}

}  // namespace

}  // namespace ravelo
