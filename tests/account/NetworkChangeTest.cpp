#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "account/facade/ApplicationListeners.h"
#include "account/friends/MobilePreConnectToFacebook.h"
#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "account/player/FwUser.h"
#include "engine/ServerRun.h"
#include "engine/events/FwEventType.h"
#include "engine/settings/Settings.h"

namespace ravelo {

namespace {

using testing::AllOf;
using testing::HasSubstr;

// A guest who goes over to a network. The test speaks for the network.
struct NetworkChangeTest : ServerRun {
  NetworkChangeTest() {
    Settings::setSetting("SERVER_FOR_INITIAL_DATA", address);
    Settings::USER_AUTH_DATA() = Value::map({{"authKey", "secret"}});
    Settings::FLASHVARS() = Value::map({{"fv_gid", "device"}});
    Framework::user().setExternalID("device|gst");
    ApplicationListeners::addListeners();
    for (const auto type : {SocialNetworkEvents::SOCIAL_NETWORK_CHANGED, SocialNetworkEvents::LOGGED_OUT,
                            SocialNetworkEvents::SOCIAL_NETWORK_NOT_CHANGED,
                            SocialNetworkEvents::SOCIAL_NETWORK_CHOOSE_BALANCE})
      SocialNetwork::addEventListener(type,
                                      listener([this](const Event& event) { end = event.type.substr(21); }));
    Framework::addEventListener(FwEventType::MAIN_APP_SHOW_PRELOADER,
                                listener([this](const Event&) { ++busy; }));
    Framework::addEventListener(FwEventType::MAIN_APP_HIDE_PRELOADER,
                                listener([this](const Event&) { --busy; }));
  }

  std::string endOf(const std::function<void()>& change) {
    end.clear();
    change();
    EXPECT_TRUE(happens([this] { return !end.empty(); }));
    EXPECT_EQ(busy, 0);
    return end;
  }
  static void connect() {
    SocialNetwork::changeNetwork("fb");
    SocialNetwork::dispatchEventWith(
        SocialNetworkEvents::EXTERNAL_USER_ID_RECEIVED,
        Value::map({{"eid", "7"}, {"network", "fb"}, {"external_data", "login"}}));
  }

  std::string end;
  int busy = 0;
};

TEST_F(NetworkChangeTest, TheServerDecidesAndTheAccountFollows) {
  for (const auto* refusal : {R"({"success": false})", "{}", "[]"}) {
    answerWith(pack(refusal));
    EXPECT_EQ(endOf(connect), "SOCIAL_NETWORK_NOT_CHANGED") << refusal;
    EXPECT_EQ(Settings::NETWORK(), "gst");
  }
  EXPECT_EQ(endOf(SocialNetwork::disconnect), "SOCIAL_NETWORK_NOT_CHANGED") << "a guest is connected nowhere";

  answerWith(pack(R"({"success": 1, "choose_balance": {"guest": {"coins": 1}, "social": {"coins": 2}}})"));
  EXPECT_EQ(endOf(connect), "SOCIAL_NETWORK_CHOOSE_BALANCE");
  EXPECT_THAT(allAsked().back().body,
              AllOf(HasSubstr("eid=7%7Cfb"), HasSubstr("act=changeNetwork&ak=secret")));

  answerWith(pack(R"({"success": 1, "userAuthData": {"network": "fb", "authKey": "new"},
                      "userData": {"account": {"ExternalID": "7|fb", "Money": 12}}})"));
  EXPECT_EQ(endOf([] { SocialNetwork::setActiveBalance("social"); }), "SOCIAL_NETWORK_CHANGED");
  EXPECT_TRUE(SocialNetwork::isFacebook());
  EXPECT_EQ(Framework::user().ExternalID(), "7|fb");
  EXPECT_EQ(Framework::user().Money(), 12);

  answerWith(pack(R"({"success": 1})"));
  EXPECT_EQ(endOf(SocialNetwork::disconnect), "LOGGED_OUT");
  EXPECT_TRUE(SocialNetwork::isGuest());
  EXPECT_EQ(Framework::user().ExternalID(), "device|gst");
}

TEST_F(NetworkChangeTest, BeforeTheGameThePlayerChoosesWhetherToLogIn) {
  int settled = 0;
  const auto ask = [&] { MobilePreConnectToFacebook::enter([&] { ++settled; }); };
  ask();
  press();
  SocialNetwork::dispatchEventWith(SocialNetworkEvents::SOCIAL_NETWORK_NOT_CHANGED);
  EXPECT_EQ(settled, 0);
  press();
  SocialNetwork::dispatchEventWith(SocialNetworkEvents::SOCIAL_NETWORK_CHANGED);
  EXPECT_EQ(settled, 1);
  ask();
  press(Key::BACK);
  EXPECT_EQ(settled, 2);
  EXPECT_EQ(Framework::stage().children().size(), withoutBox);
}

}  // namespace

}  // namespace ravelo
