#include <algorithm>
#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <random>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "account/StandInStore.h"
#include "account/billing/BillingProcessor.h"
#include "account/billing/BillingServiceAndroid.h"
#include "account/billing/BillingServiceFB.h"
#include "account/billing/DepositsList.h"
#include "account/billing/PurchaseResult.h"
#include "account/player/FwUser.h"
#include "base/Json.h"
#include "engine/ServerRun.h"
#include "engine/TestPage.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/events/FwEventType.h"
#include "engine/settings/Settings.h"
#include "engine/setup/Urls.h"
#include "engine/storage/SharedObjectManager.h"
#include "engine/transport/Http.h"

namespace ravelo {

namespace {

using Manner = StandInStore::Manner;

// Of a server that has done what it was asked.
enum class Fault { NONE, CUTS_ANSWER, SAYS_NOTHING, FAILS };

struct BillingTest : ServerRun {
  BillingTest() {
    answerWith([this](const httplib::Request& request, httplib::Response& response) {
      const bool isReceipt = request.path == "/billing.php";
      auto body = isReceipt ? credit(request) : pack(R"({"account": {"Money": 5}})");
      if (fault == Fault::CUTS_ANSWER) body.resize(body.size() / 2);
      if (fault == Fault::SAYS_NOTHING) body.clear();
      response.set_content(body, "text/plain");
      if (fault == Fault::FAILS) response.status = 500;
    });
    begin();
  }

  // The billing server credits each order once, however often it is told.
  std::string credit(const httplib::Request& request) {
    if (!answer.empty()) return answer;
    const auto purchase = Value(Json::parse(request.get_param_value("purchases"))[0]);
    const auto order = purchase["orderId"].toText();
    const bool isNew = credited.insert(order).second;
    const auto entry = R"({"1": {"productId": ")" + purchase["itemId"].toText();
    if (!isNew && order.back() % 2) return entry + R"(", "error": {"error": "0020"}}})";
    return entry + R"(", "completed": 1}})";
  }

  // A game begins, or begins again after it was killed.
  void begin() {
    silence();
    run.reset();
    run = std::make_unique<Run>(*device);
    const bool isOnPage = device->page();
    CapabilitiesFW::capabilities().manufacturer = isOnPage ? "" : "Android";
    Settings::MOBILE() = !isOnPage;
    Settings::setSetting("NETWORK", isOnPage ? "fb" : "gst");
    const auto host = address.substr(7, address.size() - 8);
    for (const auto* name : {"BILLING_SERVER", "HTTP_SERVER"})
      Settings::setSetting(name, host);
    Settings::setSetting("BILLING_SERVER_PATH", "/billing.php");
    Settings::setSetting("HTTP_SERVER_PATH", "/");
    Settings::setSetting("MODE", "PRODUCTION");
    Urls::setUrls();
    SharedObjectManager::init("game");
    BillingProcessor::setStore(store);
    DepositsList::saveDepositsList(Json::parse(R"({
        "1": {"id": 1, "code": "small", "type": "pack", "group": "kassa", "price": 1.99, "tier": {"USD": 1.99, "EUR": 2.5}},
        "2": {"id": 2, "code": "large", "type": "pack", "group": "kassa", "price": 9.99, "tier": {"USD": 9.99}}})"));
    for (const auto& [type, name] : {std::pair{FwEventType::BILLING_REQUEST_BUY_DONE, "done "},
                                     std::pair{FwEventType::BILLING_REQUEST_BUY_FAILED, "failed "},
                                     std::pair{FwEventType::BILLING_REQUEST_BUY_DISMISSED, "dismissed "},
                                     std::pair{FwEventType::BILLING_REQUEST_BUY_PENDING, "pending "}})
      Framework::addEventListener(type, listener([this, name = name](const Event& event) {
                                    const auto result = event.data.native<PurchaseResult>();
                                    const std::string failures[] = {name, "unconfirmed ", "rejected "};
                                    results += failures[static_cast<std::size_t>(result->money)] +
                                               (result->product ? result->product->code : "?") + "; ";
                                  }));
    DepositsList::init();
    happens([] { return DepositsList::loaded(); });
  }
  bool isQuiet() { return store->unconsumed.empty() && !Http::waitingSyncRequests(); }
  std::string buy(std::string_view code) {
    results.clear();
    BillingProcessor::requestBuy(DepositsList::getProductByCode(code));
    happens([] { return !BillingProcessor::isBuying() && !Http::waitingSyncRequests(); });
    turns(3);
    return results;
  }

  void lookAway() {
    device->setActive(false);
    device->setActive(true);
    happens([] { return !Http::waitingSyncRequests(); });
    turns(200);
  }

  const std::shared_ptr<StandInStore> store = std::make_shared<StandInStore>();
  std::set<std::string> credited;
  std::string answer;  // of the billing server, in place of a sound one
  std::atomic<Fault> fault = Fault::NONE;
  std::string results;
};

TEST_F(BillingTest, TheStoresPricesReplaceThoseOfTheCatalogue) {
  const auto small = DepositsList::getProductByCode("small");
  EXPECT_EQ(small->priceString(), "1,99 €");
  EXPECT_EQ(small->price(), 1.99);
  EXPECT_EQ(Framework::user().CurrencyCode(), "EUR");
  const std::pair<const char*, double> prices[] = {
      {"1,99", 1.99}, {"$1.99", 1.99},        {"1.234,50 €", 1234.5}, {"¥1,200", 1200},
      {"37 ₽", 37}, {"1 234,5 Kč", 1234.5}, {"Rs. 80.00", 80},      {"free", 0},
      {"", 0},        {"٤٩٫٩٩ ج.م.", 49.99},  {"۱٬۲۵۰ ریال", 1250}};
  for (const auto& [text, price] : prices)
    EXPECT_EQ(BillingServiceAndroid::readPrice(text, "en"), price) << text;
  EXPECT_EQ(BillingServiceAndroid::readPrice("0.900 KWD", "en-US"), 0.9);
  EXPECT_EQ(BillingServiceAndroid::readPrice("0.900 KWD", "de-DE"), 0.9);
  EXPECT_EQ(BillingServiceAndroid::readPrice("25.000 ₫", "vi-VN"), 25000);
  EXPECT_EQ(BillingServiceAndroid::readPrice("$1,234.50", "es-MX"), 1234.5);
}

TEST_F(BillingTest, ThePlayerHearsOnceHowItEnded) {
  const struct {
    Manner manner;
    const char *answer, *results;
    bool isUsedUp;
  } cases[] = {
      {Manner::SOUND, "", "done small; ", true},
      {Manner::TELLS_TWICE, "", "done small; ", true},
      {Manner::IS_LATE, "", "done small; ", true},
      {Manner::SAYS_NO, "", "failed small; ", true},
      {Manner::SOUND, "[]", "unconfirmed small; ", false},
      {Manner::SOUND, R"({"error": "x"})", "unconfirmed small; ", false},
      {Manner::SOUND, R"({"1": {"productId": "small"}})", "", false},
      {Manner::SOUND, R"({"1": {"productId": "gone", "completed": 1}})", "done small; ", true},
      {Manner::SOUND,
       R"({"1": {"productId": "large", "completed": 1}, "2": {"productId": "small", "error": {"error": "0020"}}})",
       "done large; ", true},
      {Manner::SOUND, R"({"1": {"productId": "large", "completed": 1}})", "done large; ", false},
      {Manner::SOUND, R"({"1": {"productId": "small", "error": {"error": "0020"}}})", "done small; ", true},
      {Manner::SOUND, R"({"1": {"productId": "small", "error": {"error": "0001"}}})", "unconfirmed small; ",
       false},
  };
  for (const auto& [manner, says, expected, isUsedUp] : cases) {
    SCOPED_TRACE(std::to_string(static_cast<int>(manner)) + says);
    store->unconsumed.clear();
    store->manner = manner;
    answer = says;
    EXPECT_EQ(buy("small"), expected);
    EXPECT_EQ(store->unconsumed.empty(), isUsedUp);
  }
  EXPECT_EQ(Framework::user().PayerStatus(), "active_payer");

  store->unconsumed.clear();
  answer.clear();
  auto& user = Framework::user();
  user.Money = 1;
  user.useLocalMoney = true;
  EXPECT_EQ(buy("small"), "done small; ");
  EXPECT_EQ(user.Money(), 5) << "whatever the device counts by itself";
}

TEST_F(BillingTest, WhatIsPaidLaterComesToItsPayer) {
  Framework::user().setExternalID("nina|gst");
  store->manner = Manner::IS_PAID_LATER;
  EXPECT_EQ(buy("small"), "pending small; ");
  results.clear();
  store->unconsumed[store->pending.token] = store->pending;
  Framework::user().setExternalID("ada|gst");
  lookAway();
  EXPECT_EQ(results, "");
  Framework::user().setExternalID("nina|gst");
  lookAway();
  EXPECT_EQ(results, "done small; ");
  EXPECT_TRUE(isQuiet());

  // The store forgets to say how it went.
  store->manner = Manner::SAYS_NOTHING;
  results.clear();
  BillingProcessor::requestBuy(DepositsList::getProductByCode("large"));
  lookAway();
  EXPECT_EQ(results, "done large; ");
  EXPECT_FALSE(BillingProcessor::isBuying());
}

TEST_F(BillingTest, AStoreThatIsShutAtTheStartIsAskedAgain) {
  store->isShut = true;
  begin();
  ASSERT_TRUE(DepositsList::loaded());
  const auto small = DepositsList::getProductByCode("small");
  EXPECT_EQ(small->price(), 1.99);
  EXPECT_EQ(buy("small"), "failed small; ");
  store->isShut = false;
  EXPECT_EQ(buy("small"), "done small; ");
  EXPECT_EQ(small->priceString(), "1,99 €");
}

// Whoever tries again goes on with what he has paid.
TEST_F(BillingTest, NothingIsPaidTwice) {
  answer = R"({"error": "x"})";
  EXPECT_EQ(buy("small"), "unconfirmed small; ");
  EXPECT_EQ(buy("small"), "unconfirmed small; ");
  answer.clear();
  EXPECT_EQ(buy("small"), "done small; ");
  EXPECT_EQ(store->paid, 1);
  EXPECT_TRUE(isQuiet());

  store->forgetsToConsume = true;
  EXPECT_EQ(buy("small"), "done small; ");
  EXPECT_FALSE(isQuiet());
  EXPECT_EQ(buy("small"), "failed small; ") << "the store doesn't sell it yet";
  EXPECT_EQ(buy("small"), "done small; ");
  EXPECT_EQ(store->paid, 3);
  EXPECT_EQ(credited.size(), 3U);
}

TEST_F(BillingTest, AServerThatIsDownHoldsNobodyUp) {
  fault = Fault::FAILS;
  BillingProcessor::requestBuy(DepositsList::getProductByCode("small"));
  for (int attempt = 0; attempt < 2; ++attempt) {
    ASSERT_TRUE(boxOpens());
    press();
  }
  ASSERT_TRUE(happens([] { return !BillingProcessor::isBuying() && !Http::waitingSyncRequests(); }));
  EXPECT_EQ(results, "unconfirmed small; ");

  begin();
  EXPECT_TRUE(happens([] { return !Http::waitingSyncRequests(); })) << "nobody is asked at the start";
  fault = Fault::NONE;
  EXPECT_TRUE(happens([this] { return isQuiet(); })) << "the game asks again by itself";
  EXPECT_EQ(credited.size(), 1U);
}

// The game on the social network's page, whose windows answer when the player has decided.
struct PageBillingTest : BillingTest {
  PageBillingTest() {
    auto made = std::make_unique<TestPage>();
    page = made.get();
    page->functions["FBRequest"] = [this](const Value& request) {
      StandInStore::later([=, this] {
        if (request[2].toText() == "-1") return;  // nobody wants to know
        page->callGame("FBJSCallBack", Value::list({request[2], request[1], says}));
      });
      return nullptr;
    };
    silence();
    run.reset();
    device = Device::headless(folder, std::move(made));
    begin();
  }
  std::string end() {
    happens([] { return !BillingProcessor::isBuying() && !Http::waitingSyncRequests(); });
    turns(3);
    return std::exchange(results, "");
  }
  std::size_t windows() const {
    return std::ranges::count_if(page->called,
                                 [](const auto& call) { return call.starts_with(R"(FBRequest["ui")"); });
  }

  TestPage* page;
  std::string says;  // what the network's window answers
};

TEST_F(PageBillingTest, TheSocialNetworksWindowPays) {
  const struct {
    const char *page, *server, *results;
  } cases[] = {
      {R"({"error_code": 1383010})", "", "dismissed small; "},
      {R"({"error_code": 1383017, "error_message": "limit"})", "", "failed small; "},
      {R"({"status": "initiated"})", "", "pending small; "},
      {R"({"status": "completed"})", R"({"error": 106})", "done small; "},
      {R"({"status": "completed"})", R"({"error": 105})", "rejected small; "},
      {R"({"status": "completed"})", R"({"status": "0"})", "done small; "},
  };
  for (const auto& [window, confirms, expected] : cases) {
    says = window;
    answer = confirms;
    EXPECT_EQ(buy("small"), expected) << window;
  }
}

// The page is loaded anew at any moment, and answers what the game before has asked.
TEST_F(PageBillingTest, WhatIsPaidOutlivesThePage) {
  says = R"({"status": "completed", "payment_id": 1})";
  fault = Fault::CUTS_ANSWER;
  answer = R"({"status": "1"})";
  EXPECT_EQ(buy("small"), "unconfirmed small; ");
  EXPECT_EQ(buy("small"), "unconfirmed small; ");
  EXPECT_EQ(windows(), 1U) << "what is paid is not paid again";
  results.clear();
  fault = Fault::NONE;
  begin();
  EXPECT_EQ(end(), "done small; ");

  page->functions["FBRequest"] = [](const Value&) { return nullptr; };
  BillingProcessor::requestBuy(DepositsList::getProductByCode("large"));
  const Value request = Json::parse(page->called.back().substr(std::string("FBRequest").size()));
  begin();
  EXPECT_EQ(end(), "");
  for (int time = 0; time < 2; ++time) {
    page->callGame("FBJSCallBack", Value::list({request[2], request[1], says}));
    EXPECT_EQ(end(), time == 0 ? "done large; " : "");
    answer = R"({"error": 106})";
  }
  begin();
  EXPECT_EQ(end(), "") << "it is done with";
}

TEST_F(PageBillingTest, ThereAreOtherWaysToPayThere) {
  const auto small = DepositsList::getProductByCode("small");
  const auto link =
      "http://" + Settings::getSetting("HTTP_SERVER").toText() + "/billing_item_fb.php?product_id=1";
  answer = R"({"status": "1"})";
  int quantity = 0;
  Framework::addEventListener(FwEventType::BILLING_REQUEST_BUY_DONE, listener([&](const Event& event) {
                                quantity = event.data.native<PurchaseResult>()->quantity;
                              }));
  Run::device().setFullScreen(true);

  says = R"({"status": "completed", "quantity": "3"})";
  BillingProcessor::requestRedeemGiftCard(small);
  EXPECT_FALSE(Run::device().isFullScreen()) << "the window would open behind the game";
  EXPECT_EQ(end(), "done small; ");
  EXPECT_EQ(quantity, 3) << "as the card says";

  page->callGame("requestBuyMobile", Value::list({"point 7", "small", 2}));
  EXPECT_EQ(page->called.back(), R"(FBRequest["ui",{"method":"pay","action":"purchaseitem","product":")" +
                                     link + R"(","quantity":2,"pricepoint_id":"point 7"},"2"])");
  EXPECT_EQ(end(), "done small; ");
  EXPECT_EQ(quantity, 2);

  says = "closed";
  BillingProcessor::requestPromo(small);
  EXPECT_EQ(end(), "failed small; ") << "the game server has seen no payment";

  const auto before = windows();
  page->callGame("requestBuy", Value::list({Value::map({{"code", "gone"}})}));
  page->callGame("requestBuyMobile", Value::list({"point 7", "gone"}));
  EXPECT_EQ(windows(), before);
  EXPECT_EQ(end(), "");
}

TEST_F(BillingTest, WhatWasPaidArrivesOnceWheneverTheGameIsKilled) {
  std::mt19937 random(7);
  const auto draw = [&](int count) { return static_cast<int>(random() % count); };
  for (int kill = 0; kill < 200; ++kill) {
    store->manner = static_cast<Manner>(draw(5));
    store->forgetsToConsume = draw(5) == 0;
    fault = static_cast<Fault>(draw(8));  // more often than not it is sound
    BillingProcessor::requestBuy(DepositsList::getProductByCode(draw(2) ? "small" : "large"));
    turns(draw(12));
    store->forgetsToConsume = false;
    fault = Fault::NONE;
    begin();
    if (draw(2)) continue;  // killed again before it has mended what was left
    ASSERT_TRUE(happens([this] { return isQuiet(); })) << kill;
    ASSERT_EQ(credited.size(), static_cast<std::size_t>(store->paid)) << kill;
  }
  EXPECT_GT(store->paid, 80);
}

}  // namespace

}  // namespace ravelo
