#include <gmock/gmock.h>

#include <atomic>
#include <string>
#include <vector>

#include "account/analytics/AnalyticsClient.h"
#include "account/analytics/AnalyticsWrapperFBMobile.h"
#include "account/player/FwUser.h"
#include "engine/ServerRun.h"
#include "engine/settings/Settings.h"
#include "engine/setup/Urls.h"

namespace ravelo {

namespace {

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

TEST_F(ServerRun, ReportsWaitForAConnectionButNotForAServerThatRefusesThem) {
  enum class Place { NOWHERE, HOTEL, BAD_GAME, GOOD_GAME };
  std::atomic<Place> place = Place::NOWHERE;
  answerWith([&](const httplib::Request& request, httplib::Response& response) {
    const bool isReport = request.path == "/analytics.php";
    if (place == Place::NOWHERE || (place == Place::BAD_GAME && isReport)) response.status = 502;
    if (place == Place::HOTEL)
      response.body = "<html>Which room are you in?</html>";
    else if (response.status != 502)
      response.body = pack("{}");
  });
  Settings::setSetting("HTTP_SERVER", address.substr(7, address.size() - 8));
  Settings::setSetting("HTTP_SERVER_PATH", "/");
  Urls::setUrls();
  const auto reports = [this] {
    std::vector<Asked> sent;
    for (const auto& request : allAsked())
      if (request.address.starts_with("/analytics.php")) sent.push_back(request);
    return sent;
  };
  const auto moreCome = [&](std::size_t count) {
    return happens([&, end = reports().size() + count] { return reports().size() >= end; });
  };

  auto& client = AnalyticsClient::instance();
  client.add("service", "event", "first");
  ASSERT_TRUE(moreCome(5));
  place = Place::HOTEL;
  ASSERT_TRUE(moreCome(5));
  EXPECT_EQ(reports().front(), reports().back()) << "the same until somebody takes it";

  client.add("service", "event", "second");
  place = Place::BAD_GAME;
  ASSERT_TRUE(moreCome(2));
  EXPECT_NE(reports().back().body.find("second"), std::string::npos) << "the first is given up";

  place = Place::GOOD_GAME;
  ASSERT_TRUE(moreCome(1));
  const auto sent = reports().size();
  turns(1000);
  EXPECT_EQ(reports().size(), sent);
}

TEST_F(ServerRun, TheSocialNetworkLearnsNoGuestsLogin) {
  Settings::setSetting("HTTP_SERVER", address.substr(7, address.size() - 8));
  Settings::setSetting("HTTP_SERVER_PATH", "/");
  Urls::setUrls();
  Settings::FB_ANE_INITED() = true;
  Framework::user().setExternalID("anna|gst");
  AnalyticsWrapperFBMobile events;
  events.setUserData(Value::map({{"eid", "anna|gst"}}));
  events.sendInstallComplete(Value::map({{"eid", "anna|gst"}}));
  events.sendFirstLoadComplete(1);
  events.sendFirstSessionComplete(1);
  AnalyticsClient::instance().flush();
  ASSERT_TRUE(happens([this] { return !allAsked().empty(); }));
  EXPECT_THAT(allAsked()[0].body, AllOf(HasSubstr("first_session_by_level"), Not(HasSubstr("anna"))));
}

}  // namespace

}  // namespace ravelo
