#include <gmock/gmock.h>

#include <algorithm>
#include <stdexcept>

#include "account/analytics/AnalyticsClient.h"
#include "account/analytics/AnalyticsManager.h"
#include "account/levels/Userlevels.h"
#include "account/page/FacebookJS.h"
#include "account/player/FwUser.h"
#include "base/Base64.h"
#include "base/Text.h"
#include "engine/ServerRun.h"
#include "engine/TestPage.h"
#include "engine/settings/Settings.h"
#include "engine/setup/Urls.h"

namespace ravelo {

namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;

struct FacebookJSTest : ServerRun {
  FacebookJSTest() {
    auto made = std::make_unique<TestPage>();
    page = made.get();
    run.reset();
    device = Device::headless(folder, std::move(made));
    run = std::make_unique<Run>(*device);
    Settings::setSetting("HTTP_SERVER", address.substr(7, address.size() - 8));
    Settings::setSetting("HTTP_SERVER_PATH", "/");
    Urls::setUrls();
    Framework::user().setExternalID("7");
    answerWith([this](const httplib::Request& request, httplib::Response&) {
      reports.push_back(request.path + " " + request.get_param_value("subcode") + " " +
                        Base64::decode(request.get_param_value("p")).value_or("?"));
    });
  }

  FacebookJS::Reply note() {
    return [this](const Value& data, const Value& answer) {
      heard.push_back(Json::write(Value::list({data, answer})));
    };
  }
  void answer(const char* id, const Value& says) {
    page->callGame("FBJSCallBack", Value::list({id, "asked", says}));
  }
  std::vector<std::string> allReports(std::size_t count) {
    happens([&] { return allAsked().size() >= count; });
    const std::lock_guard lock(mutex);
    return reports;
  }

  TestPage* page;
  std::vector<std::string> heard, reports;
};

TEST_F(FacebookJSTest, RequestsAreNumberedAndAnsweredOnce) {
  auto& network = FacebookJS::getInstance();
  network.request("ui", Value::map({{"method", "pay"}}), note());
  network.request("sendEvent", "won");
  network.request("ui", nullptr, note());
  EXPECT_THAT(page->called,
              ElementsAre(R"(FBRequest["ui",{"method":"pay"},"1"])", R"(FBRequest["sendEvent","won","-1"])",
                          R"(FBRequest["ui",null,"2"])"));
  answer("2", "[1]");
  answer("2", "again");
  answer("-1", "nobody waits");
  answer("1", R"({"status": "completed"})");
  EXPECT_THAT(heard, ElementsAre(R"(["asked","[1]"])", R"(["asked",{"status":"completed"}])"));
}

TEST_F(FacebookJSTest, TheGameServerHearsOfFaultyAnswers) {
  auto& network = FacebookJS::getInstance();
  network.request("ui", nullptr, note());
  answer("1", R"({"error": 5})");
  EXPECT_THAT(heard, ElementsAre(R"(["asked",{"error":5}])")) << "whoever asked decides";
  EXPECT_THAT(allReports(1), ElementsAre(R"(/graphproxy.php 103 {"function":"FacebookJS::callBack",)"
                                         R"("call":"asked","result":{"error":5}})"));

  network.request("ui", nullptr, [](const Value&, const Value&) { throw std::runtime_error("no dialog"); });
  answer("2", "yes");
  EXPECT_THAT(allReports(2).back(), EndsWith(R"("result":"yes","message":"no dialog"})"));
}

// The page logs the network's events; the analytics service gets its own reports.
TEST_F(FacebookJSTest, StatisticsOfTheWebGoThroughThePage) {
  Settings::FB_ENABLED() = Settings::FB_ANE_INITED() = true;
  LevelRecord level;
  level.level = 12;
  level.version = "003";
  AnalyticsManager::sendStartLevel(level);
  const auto event = std::ranges::find_if(
      page->called, [](const auto& call) { return call.starts_with(R"(FBRequest["sendEvent")"); });
  ASSERT_NE(event, page->called.end());
  EXPECT_THAT(*event,
              AllOf(HasSubstr(R"({"eventName":"start_level","valueToSum":1,"fb_level":12,"version":"003")"),
                    EndsWith(R"("-1"])")));

  AnalyticsClient::instance().flush();
  ASSERT_TRUE(happens([this] { return !allAsked().empty(); }));
  const auto sent = Text::percentDecode(allAsked().front().body);
  EXPECT_THAT(sent, HasSubstr(R"("name":"start_level","value":1,"parameters":{"fb_level":12)"));
  EXPECT_THAT(sent, HasSubstr("L12_003"));
  EXPECT_THAT(sent, HasSubstr("analytics_web"));
}

}  // namespace

}  // namespace ravelo
