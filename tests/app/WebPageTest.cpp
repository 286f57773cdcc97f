#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "Bank.h"
#include "HeadlessGame.h"
#include "account/facade/RodarAdadodUvidere.h"
#include "account/player/FwUser.h"
#include "account/promotions/PromoManager.h"
#include "engine/TestPage.h"
#include "engine/core/Framework.h"
#include "engine/transport/Http.h"
#include "server/GameClient.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {

namespace {

// The game in a web page of the social network, and the real server.
class WebPageTest : public testing::Test {
 protected:
  WebPageTest() {
    std::filesystem::remove_all(folder);
    bank.copyContent(SHIPPED_CONTENT, content);
    server = std::make_unique<ServerProgram>(content);

    visitor = std::make_unique<GameClient>(*server, "visitor");
    visitor->enter();
    server->edit("UPDATE players SET level = 3");
    open();
  }
  ~WebPageTest() override {
    game.reset();
    std::filesystem::remove_all(folder);
  }

  // The page knows its visitor, and logs him in.
  void open() {
    game.reset();
    auto made = std::make_unique<TestPage>();
    page = made.get();
    page->functions["getFlashVars"] = [this](const Value&) {
      return Value::map({{"fv_eid", "visitor|gst"},
                         {"auth_key", visitor->key},
                         {"serverForInitialData", server->address()},
                         {"network", "fb"},
                         {"APP_ID", "ravelo"},
                         {"udid", "use_shared_object"}});
    };
    game = std::make_unique<HeadlessGame>(folder, "", std::chrono::seconds(30), std::move(made));
  }

  testing::AssertionResult happens(const std::function<bool()>& condition) {
    return game->happens(condition);
  }
  testing::AssertionResult opens(std::string_view dialog) { return game->opens(dialog); }
  std::ptrdiff_t calls(std::string_view beginning) const {
    return std::ranges::count_if(page->called,
                                 [=](const std::string& call) { return call.starts_with(beginning); });
  }

  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("ravelo_page_" + std::to_string(getpid()));
  const std::filesystem::path content = folder / "content";
  Bank bank{[this](const std::string&) { server->edit("UPDATE players SET coins = coins + 260"); }};
  std::unique_ptr<ServerProgram> server;
  std::unique_ptr<GameClient> visitor;
  std::unique_ptr<HeadlessGame> game;
  TestPage* page = nullptr;
};

TEST_F(WebPageTest, APlayerBuysLikesAndFillsTheScreen) {
  ASSERT_TRUE(happens([this] { return calls("getSocialNetworkInitialized") == 1; }));
  game->turns(200);
  EXPECT_EQ(calls("applicationReady"), 0) << "the page is still busy with its network";
  EXPECT_FALSE(page->callGame("topMenuClick", Value::list({"store"})).toFlag()) << "nothing can open yet";
  page->callGame("ASSocialNetworkInit");
  ASSERT_TRUE(happens([] { return Framework::applicationIsReady() && !Http::waitingSyncRequests(); }));
  EXPECT_EQ(calls("setCapabilities"), 1);
  EXPECT_EQ(calls("applicationReady"), 1);
  EXPECT_EQ(Framework::user().ExternalID(), "visitor|gst");
  EXPECT_NE(page->log.find("Ready"), std::string::npos);
  ASSERT_TRUE(happens([] {
    if (const auto greeting = PopupManager::current()) greeting->onBack();
    return !PopupManager::current();
  }));

  // He buys coins.
  const auto coins = Framework::user().Money();
  page->functions["FBRequest"] = [this](const Value& request) {
    if (request[0].toText() == "ui")
      game->device->timers().callAfter(500, [this, request] {
        page->callGame("FBJSCallBack", Value::list({request[2], request[1],
                                                    R"({"status": "completed", "payment_id": "42"})"}));
      });
    return nullptr;
  };
  EXPECT_TRUE(page->callGame("topMenuClick", Value::list({"store"})).toFlag());
  ASSERT_TRUE(opens("MenuShopPacksSB"));
  ASSERT_TRUE(game->tap("btn_buy"));
  ASSERT_TRUE(opens("MenuSuccessfulBuySB"));
  EXPECT_TRUE(happens([=] { return Framework::user().Money() == coins + 260; }));
  game->pressButton();
  ASSERT_TRUE(opens(""));

  // The game fills the screen, until a window of the page needs room.
  ASSERT_TRUE(game->tap("btn_open_settings"));
  game->turns(30);  // the menu has come out
  ASSERT_TRUE(game->tap("btn_fullscreen"));
  EXPECT_TRUE(happens([this] { return game->device->isFullScreen(); }));
  PromoManager::showPromoPopup("like");
  ASSERT_TRUE(opens("LikePromo"));
  EXPECT_FALSE(game->device->isFullScreen());
  page->callGame("likeClick", Value::list({true, 8}));
  page->callGame("likeHide");
  EXPECT_TRUE(opens(""));
  EXPECT_EQ(calls("likeHide"), 1);
  EXPECT_TRUE(happens([] { return !Http::waitingSyncRequests(); }));
}

TEST_F(WebPageTest, WhatWaitsWhenThePageClosesIsToldAtTheNextVisit) {
  const auto isReady = [this] {
    page->callGame("ASSocialNetworkInit");
    return Framework::applicationIsReady() && !Http::waitingSyncRequests();
  };
  const auto begun = [this] {
    return visitor->lobby("auth")["account"]["UserLevels"]["2"]["repeat"].toInt();
  };
  ASSERT_TRUE(happens(isReady));
  server->close();
  RodarAdadodUvidere::instance().newGame(2);
  game->turns(10);
  game.reset();
  server->start();
  EXPECT_EQ(begun(), 0);
  for (const auto* visit : {"the next", "the one after it"}) {
    open();
    ASSERT_TRUE(happens(isReady));
    EXPECT_EQ(begun(), 1) << visit;
  }
}

}  // namespace

}  // namespace ravelo
