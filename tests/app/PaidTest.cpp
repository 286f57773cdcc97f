#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <memory>
#include <string>

#include "../account/StandInStore.h"
#include "Bank.h"
#include "HeadlessGame.h"
#include "account/billing/BillingProcessor.h"
#include "account/player/FwUser.h"
#include "engine/StandInNetwork.h"
#include "engine/TestPage.h"
#include "engine/core/Framework.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/transport/Http.h"
#include "platform/display/Stage.h"
#include "screens/shop/Shops.h"
#include "server/GameClient.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {

namespace {

// Players who pay, with the game's own content and the real server. Whatever they buy is 100 coins.
class PaidTest : public testing::Test {
 protected:
  PaidTest() {
    std::filesystem::remove_all(folder);
    bank.copyContent(SHIPPED_CONTENT, content);
    server = std::make_unique<ServerProgram>(content);
  }
  ~PaidTest() override {
    game.reset();
    std::filesystem::remove_all(folder);
  }

  void isReady() {
    ASSERT_TRUE(game->happens([] { return Framework::applicationIsReady(); }));
    closeAll();
  }
  // Whatever greets the player, or thanks him.
  void closeAll() {
    for (int quiet = 0; quiet < 60; ++quiet) {
      game->turn();
      if (HeadlessGame::openBox().empty() && !Http::waitingSyncRequests()) continue;
      quiet = 0;
      if (PopupManager::onTop()) PopupManager::onTop()->onBack();
    }
  }
  // Wants the first pack that the shop offers.
  void buy() {
    Shops::showPacks();
    ASSERT_TRUE(game->opens("MenuShopPacksSB"));
    ASSERT_TRUE(game->tap("btn_buy"));
  }
  // On a phone with a store, where somebody plays as a guest ("btnGuest") or logs in ("btnFacebook").
  void launchPhone(const char* key) {
    game.reset();
    auto network = std::make_unique<StandInNetwork>();
    network->prove = [](const std::string& id) { return ServerProgram::proofOf(id + "|fb"); };
    network->playerAgrees = std::string_view(key) != "btnGuest";
    game = std::make_unique<HeadlessGame>(folder, server->address(), std::chrono::seconds(30), nullptr, false,
                                          BINARY_DIR, std::move(network));
    CapabilitiesFW::CUSTOM_VENDOR() = "";
    CapabilitiesFW::capabilities().manufacturer = "Android";
    BillingProcessor::setStore(store);
    ASSERT_TRUE(game->tapAbove(key));
    isReady();
  }
  void payInCash() {
    store->manner = StandInStore::Manner::IS_PAID_LATER;
    buy();
    const auto box = HeadlessGame::textsOf({"PURCHASE_PENDING_TITLE", "PURCHASE_PENDING", "OK"});
    EXPECT_TRUE(game->happens([&] { return HeadlessGame::openBox() == box; }));
    store->unconsumed[store->pending.token] = store->pending;
  }
  static int coins() { return static_cast<int>(Framework::user().Money()); }

  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("ravelo_paid_" + std::to_string(getpid()));
  const std::filesystem::path content = folder / "content";
  Bank bank{[this](const std::string& key) {
    server->edit(
        "UPDATE players SET coins = coins + 100" +
        (key.empty() ? "" : " WHERE id = (SELECT player FROM keys WHERE id = '" + key.substr(0, 16) + "')"));
  }};
  std::unique_ptr<ServerProgram> server;
  const std::shared_ptr<StandInStore> store = std::make_shared<StandInStore>();
  std::unique_ptr<HeadlessGame> game;
};

TEST_F(PaidTest, APagesPurchaseOutlivesItsReload) {
  GameClient visitor(*server, "visitor");
  visitor.enter();
  server->edit("UPDATE players SET level = 9");
  TestPage* page = nullptr;
  Value asked;  // of the social network, whose window stays open
  const auto load = [&] {
    game.reset();
    auto made = std::make_unique<TestPage>();
    page = made.get();
    page->functions["getSocialNetworkInitialized"] = [](const Value&) { return true; };
    page->functions["getFlashVars"] = [&](const Value&) {
      return Value::map({{"fv_eid", "visitor|gst"},
                         {"auth_key", visitor.key},
                         {"serverForInitialData", server->address()},
                         {"network", "fb"},
                         {"APP_ID", "ravelo"},
                         {"udid", "use_shared_object"}});
    };
    page->functions["FBRequest"] = [&](const Value& request) {
      if (request[0].text() == "ui") asked = request;
      return nullptr;
    };
    game = std::make_unique<HeadlessGame>(folder, "", std::chrono::seconds(30), std::move(made));
    isReady();
  };
  const auto pay = [&](const char* payment) {
    page->callGame("FBJSCallBack", Value::list({asked[2], asked[1], payment}));
  };
  load();
  const int before = coins();

  // The page is loaded anew while the window is open, then before the billing server could be reached.
  buy();
  load();
  pay(R"({"status": "completed", "payment_id": "1"})");
  EXPECT_TRUE(game->happens([=] { return coins() == before + 100; }));
  closeAll();
  bank.isDown = true;
  buy();
  pay(R"({"status": "completed", "payment_id": "2"})");
  game->turns(60);
  bank.isDown = false;
  load();
  EXPECT_TRUE(game->happens([=] { return coins() == before + 200; }));
  load();
  EXPECT_EQ(coins(), before + 200) << "each counts once";
}

TEST_F(PaidTest, WhatAPhonePaysLaterComesToItsPayer) {
  // Nina has come far on another phone. On this one somebody plays as a guest, and pays in cash.
  GameClient otherPhone(*server, "another phone");
  otherPhone.enter();
  otherPhone.setup({{"act", "changeNetwork"},
                    {"ak", otherPhone.key},
                    {"eid", "7|fb"},
                    {"external_data", ServerProgram::proofOf("7|fb")}});
  server->edit("UPDATE players SET level = 8");
  launchPhone("btnGuest");
  const int before = coins();
  payInCash();

  launchPhone("btnFacebook");
  ASSERT_EQ(Framework::user().ExternalID(), "7|fb");
  const int ninas = coins();
  EXPECT_TRUE(game->happens([&] { return store->unconsumed.empty(); }));
  closeAll();
  EXPECT_EQ(coins(), ninas);

  launchPhone("btnGuest");
  EXPECT_EQ(coins(), before + 100);
}

TEST_F(PaidTest, AGuestWhoLogsInGetsWhatHeHasPaid) {
  launchPhone("btnGuest");
  const int before = coins();
  payInCash();
  launchPhone("btnFacebook");
  ASSERT_EQ(Framework::user().ExternalID(), "7|fb");
  EXPECT_TRUE(game->happens([=] { return coins() == before + 100; }));
  EXPECT_TRUE(game->happens([&] { return store->unconsumed.empty(); }));
}

}  // namespace

}  // namespace ravelo
