#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "BadServer.h"
#include "HeadlessGame.h"
#include "account/billing/PurchaseResult.h"
#include "account/player/FwUser.h"
#include "account/products/Product.h"
#include "base/Lifetime.h"
#include "engine/core/Framework.h"
#include "engine/events/FwEventType.h"
#include "engine/transport/Http.h"
#include "engine/transport/Time.h"
#include "screens/map/MapHooks.h"
#include "screens/shop/Shops.h"
#include "server/GameClient.h"
#include "ui/dialogs/MessageDialogs.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {

namespace {

// A player in the shops, and the real server behind one that misbehaves when asked to.
class ShopTest : public testing::Test, public Lifetime {
 protected:
  ShopTest() {
    EXPECT_TRUE(happens([] { return Framework::applicationIsReady() && !Http::waitingSyncRequests(); }));
    MessageDialogs::install();
  }
  ~ShopTest() override { std::filesystem::remove_all(folder); }

  testing::AssertionResult happens(const std::function<bool()>& condition) { return game.happens(condition); }
  // The main key of a dialog, and what comes of it.
  testing::AssertionResult press(std::string_view next) {
    game.pressButton();
    return game.opens(next);
  }
  testing::AssertionResult buy(std::string_view button, std::string_view next) {
    if (!happens(&HeadlessGame::hasComeIn) || !game.tap(button))
      return testing::AssertionFailure() << "nothing to buy";
    return game.opens(next);
  }
  static int coins() { return static_cast<int>(Framework::user().Money()); }

  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("ravelo_shop_" + std::to_string(getpid()));
  ServerProgram realServer;
  BadServer server{realServer};
  HeadlessGame game{folder, server.address()};
};

TEST_F(ShopTest, WhoeverLacksCoinsFindsSomeAndComesBack) {
  const int before = coins();
  Shops::showPacks();
  EXPECT_TRUE(buy("btn_buy", "MenuMessageYesNoSB"));  // nobody pays anything here
  PopupManager::current()->onBack();
  EXPECT_TRUE(game.opens("MenuUnSuccessfulBuySB")) << "who goes back hears that he has bought nothing";
  EXPECT_TRUE(press("MenuMessageYesNoSB"));
  EXPECT_TRUE(press("MenuSuccessfulBuySB"));
  ASSERT_TRUE(happens([=] { return coins() > before; }));
  EXPECT_TRUE(press(""));
  EXPECT_EQ(Framework::user().PayerStatus(), "active_payer");

  Shops::showBoosters("sb_fly");
  Framework::user().Money = 0;
  EXPECT_TRUE(buy("BTN_BUY", "MenuShopPacksSB"));
  EXPECT_TRUE(happens([=] { return coins() > before; })) << "he has some, as the server knows";
  PopupManager::current()->onBack();
  ASSERT_TRUE(game.opens("MenuShopBoostersSB"));
  realServer.edit("UPDATE players SET coins = 0");  // he has spent them on another device
  EXPECT_TRUE(buy("BTN_BUY", "MenuShopPacksSB"));
  PopupManager::current()->onBack();
  ASSERT_TRUE(game.opens("MenuShopBoostersSB"));
  PopupManager::current()->onBack();
  EXPECT_TRUE(game.opens(""));
}

TEST_F(ShopTest, ALifeIsThereAtOnceAndARefusalIsTold) {
  // The first level has cost a life. With that one bought, the server knows better than a game that has none.
  const auto buyLife = [this](std::string_view next) {
    Framework::user().LifeTime = Time::serverUnixTime();
    Framework::user().Life = 0;
    Shops::showLives();
    EXPECT_TRUE(buy("BTN_BUY", next));
    EXPECT_EQ(Framework::user().Life(), 5);
  };
  buyLife("MenuSuccessfulBuySB");
  EXPECT_TRUE(press(""));
  buyLife("MenuMessageErrorSB");
  EXPECT_TRUE(press("MenuGetLifeSB"));
}

TEST_F(ShopTest, WhatWaitsBehindAShopStaysThereUntilThePlayerIsThanked) {
  std::vector<std::string> opened;  // but for the goal of the level behind it all
  Framework::addEventListener(FwEventType::DIALOG_SHOW_EVENT, listener([&](const Event& event) {
                                const auto name = event.data.toText();
                                if (name.starts_with("Menu") && name != "MenuLevelInfoSB")
                                  opened.push_back(name);
                              }));
  Framework::user().LifeTime = Time::serverUnixTime();
  Framework::user().Life = 0;
  Shops::showLives();
  MapHooks::get().openEndOfRoad();
  EXPECT_TRUE(buy("BTN_BUY", "MenuSuccessfulBuySB"));
  EXPECT_TRUE(press("MenuLastLevelCompleteSB"));
  EXPECT_THAT(opened,
              testing::ElementsAre("MenuGetLifeSB", "MenuSuccessfulBuySB", "MenuLastLevelCompleteSB"));
}

TEST_F(ShopTest, ALostConnectionLosesNoPurchase) {
  const int before = coins();
  Framework::user().LifeTime = Time::serverUnixTime();
  Framework::user().Life = 0;
  Shops::showLives();
  realServer.kill();
  EXPECT_TRUE(buy("BTN_BUY", "MenuConnectionProblemSB"));
  realServer.start();
  EXPECT_TRUE(press("MenuSuccessfulBuySB"));
  EXPECT_LT(coins(), before);
  EXPECT_TRUE(press(""));
}

TEST_F(ShopTest, APaymentCountsOnceWhateverBecomesOfItsAnswer) {
  using Manner = BadServer::Manner;
  int bought = coins(), pack = 0;
  Framework::addEventListener(FwEventType::BILLING_REQUEST_BUY_DONE, listener([&](const Event& event) {
                                pack = event.data.native<PurchaseResult>()->product->coins();
                                bought += pack;
                              }));
  const auto pay = [this](Manner manner, std::string_view next) {
    SCOPED_TRACE(static_cast<int>(manner));
    Framework::user().setPayerStatus("not_payer");  // they are offered what the tests sell
    Shops::showPacks();
    ASSERT_TRUE(buy("btn_buy", "MenuMessageYesNoSB"));
    server.misbehave(manner, "product_id=");
    ASSERT_TRUE(press(next));
    server.behave();
  };
  for (const auto silence : {Manner::HANGS_UP, Manner::LOSES_ANSWER, Manner::CUTS_ANSWER, Manner::FAILS}) {
    pay(silence, "MenuConnectionProblemSB");
    ASSERT_TRUE(press("MenuSuccessfulBuySB"));
    ASSERT_TRUE(happens([&] { return !Http::waitingSyncRequests(); }));
    EXPECT_EQ(coins(), bought);
    ASSERT_TRUE(press(""));
  }
  // What can't be read is an answer, too. Nobody is asked again, and the account tells what the player has.
  for (const auto nonsense :
       {Manner::SENDS_NOTHING, Manner::SENDS_HALF, Manner::SENDS_WEB_PAGE, Manner::SENDS_OTHER}) {
    pay(nonsense, "MenuUnSuccessfulBuySB");
    const bool isTaken = nonsense == Manner::SENDS_NOTHING || nonsense == Manner::SENDS_HALF;
    bought += isTaken ? pack : 0;
    EXPECT_TRUE(happens([&] { return coins() == bought && !Http::waitingSyncRequests(); }));
    EXPECT_EQ(server.badAnswers(), 1);
    PopupManager::onTop()->onBack();
    ASSERT_TRUE(happens([] { return !PopupManager::current(); }));
  }
}

// The server goes on with everything else, but what it says of a purchase never arrives.
TEST_F(ShopTest, WhatWasBoughtIsKnownWithoutAnAnswer) {
  const auto tryAgain = [this](int times) {
    for (int attempt = 1; attempt <= times; ++attempt) {
      ASSERT_TRUE(happens([=, this] { return server.badAnswers() == attempt; }));
      ASSERT_TRUE(game.opens("MenuConnectionProblemSB"));
      game.pressButton();
    }
  };
  const int before = coins();
  Framework::user().LifeTime = Time::serverUnixTime();
  Framework::user().Life = 0;
  Shops::showLives();
  server.misbehave(BadServer::Manner::SENDS_HALF, "buy_product");
  ASSERT_TRUE(buy("BTN_BUY", "MenuConnectionProblemSB"));
  tryAgain(3);
  ASSERT_TRUE(game.opens("MenuSuccessfulBuySB"));
  EXPECT_LT(coins(), before);
  server.behave();
  ASSERT_TRUE(press(""));

  const int left = coins();
  Shops::showPacks();
  ASSERT_TRUE(buy("btn_buy", "MenuMessageYesNoSB"));
  server.misbehave(BadServer::Manner::LOSES_ANSWER, "product_id=");
  game.pressButton();
  tryAgain(2);
  ASSERT_TRUE(game.opens("MenuUnSuccessfulBuySB"));
  ASSERT_TRUE(happens([=] { return coins() > left; }));
  const int bought = coins();
  server.behave();
  ASSERT_TRUE(press("MenuSuccessfulBuySB")) << "it is still the same order";
  ASSERT_TRUE(press(""));
  ASSERT_TRUE(happens([] { return !Http::waitingSyncRequests(); }));
  EXPECT_EQ(coins(), bought);
}

}  // namespace

}  // namespace ravelo
