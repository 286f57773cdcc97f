#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <random>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "account/billing/BillingProcessor.h"
#include "account/billing/BillingServiceAndroid.h"
#include "account/billing/BillingServiceFB.h"
#include "account/player/FwUser.h"
#include "account/shop/DepositsList.h"
#include "base/Json.h"
#include "engine/ServerRun.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/events/FwEventType.h"
#include "engine/settings/Settings.h"
#include "engine/setup/Urls.h"
#include "engine/transport/Http.h"

namespace ravelo {

namespace {

// A phone's store. What was paid stays in it, whatever becomes of the game.
struct TestStore : Store {
  enum class Manner { SOUND, TELLS_TWICE, IS_LATE, SAYS_NOTHING, SAYS_NO };

  static void later(std::function<void()> call, int milliseconds = 0) {
    ravelo::Run::device().timers().callAfter(milliseconds, std::move(call));
  }

  void open(const std::vector<std::string>& codes,
            std::function<void(const std::vector<Item>&, const std::string&)> callback) override {
    std::vector<Item> items;
    for (const auto& code : codes)
      items.push_back({code, "1,99 €", "EUR"});
    later([=] { callback(items, ""); });
  }

  void pay(const std::string& code, const std::string&,
           std::function<void(const std::optional<Receipt>&, const std::string&)> callback) override {
    for (const auto& [token, receipt] : unconsumed)
      if (receipt.productId == code) return later([=] { callback({}, "already owned"); });
    if (manner == Manner::SAYS_NO) return later([=] { callback({}, "cancelled"); });
    const auto order = std::to_string(++paid);
    const Receipt receipt{"order " + order, code, "token " + order, "signed"};
    unconsumed[receipt.token] = receipt;
    if (manner == Manner::SAYS_NOTHING) return;
    later([=] { callback(receipt, ""); }, manner == Manner::IS_LATE ? 1000 : 0);
    if (manner == Manner::TELLS_TWICE) later([=] { callback(receipt, ""); }, 50);
  }

  void findUnconsumed(std::function<void(const std::vector<Receipt>&)> callback) override {
    std::vector<Receipt> receipts;
    for (const auto& [token, receipt] : unconsumed)
      receipts.push_back(receipt);
    later([=] { callback(receipts); });
  }

  void consume(const std::string& token, std::function<void(bool)> callback) override {
    const bool isForgotten = std::exchange(forgetsToConsume, false);
    later([=, this] { callback(!isForgotten && unconsumed.erase(token) > 0); });
  }

  Manner manner = Manner::SOUND;
  bool forgetsToConsume = false;
  int paid = 0;
  std::map<std::string, Receipt> unconsumed;
};
using Manner = TestStore::Manner;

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
    CapabilitiesFW::capabilities().manufacturer = "Android";
    Settings::MOBILE() = true;
    const auto host = address.substr(7, address.size() - 8);
    for (const auto* name : {"BILLING_SERVER", "HTTP_SERVER"})
      Settings::setSetting(name, host);
    Settings::setSetting("BILLING_SERVER_PATH", "/billing.php");
    Settings::setSetting("HTTP_SERVER_PATH", "/");
    Settings::setSetting("MODE", "PRODUCTION");
    Urls::setUrls();
    BillingProcessor::setStore(store);
    DepositsList::saveDepositsList(Json::parse(R"({
        "1": {"id": 1, "code": "small", "type": "pack", "group": "kassa", "price": 1.99, "tier": {"USD": 1.99, "EUR": 2.5}},
        "2": {"id": 2, "code": "large", "type": "pack", "group": "kassa", "price": 9.99, "tier": {"USD": 9.99}}})"));
    for (const auto& [type, name] : {std::pair{FwEventType::BILLING_REQUEST_BUY_DONE, "done "},
                                     std::pair{FwEventType::BILLING_REQUEST_BUY_FAILED, "failed "},
                                     std::pair{FwEventType::BILLING_REQUEST_BUY_DISMISSED, "dismissed "}})
      Framework::addEventListener(type, listener([this, name = name](const Event& event) {
                                    const auto result = event.data.native<PurchaseResult>();
                                    if (result)
                                      results += (result->isUnconfirmed ? "unconfirmed " : name) +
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

  const std::shared_ptr<TestStore> store = std::make_shared<TestStore>();
  std::set<std::string> credited;
  std::string answer;  // of the billing server, in place of a sound one
  std::atomic<Fault> fault = Fault::NONE;
  std::string results;
};

TEST_F(BillingTest, TheStoresPricesReplaceThoseOfTheCatalogue) {
  const auto small = DepositsList::getProductByCode("small");
  EXPECT_EQ(small->priceString(), "1,99 € EUR");
  EXPECT_EQ(small->price(), 1.99);
  EXPECT_EQ(Framework::user().CurrencyCode(), "EUR");
  const std::pair<const char*, double> prices[] = {{"1,99", 1.99},    {"$1.99", 1.99}, {"1.234,50 €", 1234.5},
                                                   {"¥1,200", 1200},  {"37 ₽", 37},  {"1 234,5 Kč", 1234.5},
                                                   {"Rs. 80.00", 80}, {"free", 0},     {"", 0}};
  for (const auto& [text, price] : prices)
    EXPECT_EQ(BillingServiceAndroid::readPrice(text), price) << text;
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
  begin();
  EXPECT_TRUE(happens([this] { return isQuiet(); }));
  EXPECT_EQ(credited.size(), 1U);
}

TEST_F(BillingTest, TheSocialNetworksDialogPaysToo) {
  struct Page : PaymentPage {
    void show(const Value&, std::function<void(const Value&)> callback) override {
      ++shown;
      callback(Json::parse(says));
    }
    std::string says;
    int shown = 0;
  };
  const auto page = std::make_shared<Page>();
  const auto small = DepositsList::getProductByCode("small");
  const struct {
    const char *page, *server, *results;
  } cases[] = {
      {R"({"error_code": 1383010})", "", "dismissed small; "},
      {R"({"error_code": 1383017, "error_message": "limit"})", "", "failed small; "},
      {R"({"status": "initiated"})", "", ""},
      {R"({"status": "completed"})", R"({"error": 106})", "done small; "},
      {R"({"status": "completed"})", R"({"error": 105})", "unconfirmed small; "},
      {R"({"status": "completed"})", R"({"status": "0"})", "done small; "},
  };
  BillingServiceFB service(page);
  for (const auto& [says, confirms, expected] : cases) {
    page->says = says;
    answer = confirms;
    results.clear();
    service.requestBuy(small, 1);
    happens([] { return !Http::waitingSyncRequests(); });
    EXPECT_EQ(results, expected) << says;
  }
  EXPECT_EQ(page->shown, 5) << "what is paid is not paid again";
}

TEST_F(BillingTest, WhatWasPaidArrivesOnceWheneverTheGameIsKilled) {
  std::mt19937 random(7);
  const auto draw = [&](int count) { return static_cast<int>(random() % count); };
  for (int kill = 0; kill < 200; ++kill) {
    store->manner = static_cast<Manner>(draw(5));
    store->forgetsToConsume = draw(5) == 0;
    fault = static_cast<Fault>(draw(8));  // half of the time it is sound
    BillingProcessor::requestBuy(DepositsList::getProductByCode(draw(2) ? "small" : "large"));
    for (int turn = draw(12); turn > 0; --turn) {
      turns(1);
      std::this_thread::sleep_for(std::chrono::microseconds(draw(600)));
    }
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
