#include <gmock/gmock.h>

#include <memory>
#include <string>
#include <vector>

#include "account/facade/ApplicationListeners.h"
#include "account/friends/Friends.h"
#include "account/friends/MobilePreConnectToFacebook.h"
#include "account/friends/MobilePreConnectToFacebookChooseLogin.h"
#include "account/friends/SNProcessor.h"
#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "account/player/FwUser.h"
#include "account/server/WaitingCalls.h"
#include "engine/ServerRun.h"
#include "engine/StandInNetwork.h"
#include "engine/events/FwEventType.h"
#include "engine/settings/Settings.h"
#include "engine/setup/Urls.h"
#include "engine/start/MobilePreloader.h"
#include "engine/storage/DeviceSettingsManager.h"
#include "platform/display/Node.h"
#include "platform/display/TouchRouter.h"
#include "platform/layout/LayoutBuilder.h"

namespace ravelo {

namespace {

using testing::AllOf;
using testing::Contains;
using testing::Field;
using testing::HasSubstr;

// A guest who goes over to a network.
struct NetworkChangeTest : ServerRun {
  NetworkChangeTest() : ServerRun(std::make_unique<StandInNetwork>()) {
    Settings::setSetting("SERVER_FOR_INITIAL_DATA", address);
    Settings::setSetting("PROTO", "");
    Settings::setSetting("HTTP_SERVER", address);
    Settings::setSetting("HTTP_SERVER_PATH", "");
    Urls::setUrls();
    Settings::USER_AUTH_DATA() = Value::map({{"authKey", "secret"}});
    Settings::FLASHVARS() = Value::map({{"fv_gid", "device"}});
    Framework::user().setExternalID("device|gst");
    SocialNetwork::getSNProcesor("fb").setReady(true);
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
  static void connect() { SocialNetwork::changeNetwork("fb"); }

  // With the mouse, on a screen of 1280 x 720.
  void tap(Point place) {
    for (const auto kind : {PointerInput::Kind::DOWN, PointerInput::Kind::UP}) {
      device->touches().push({.kind = kind, .position = place});
      turns(1);
    }
  }

  StandInNetwork& network = static_cast<StandInNetwork&>(*device->network());
  std::string end;
  int busy = 0;
};

constexpr const char* WELCOME = R"({"success": 1,
    "userAuthData": {"network": "fb", "authKey": "new", "idExternal": "7|fb", "connected": "1"},
    "userData": {"account": {"Money": 12}}})";

TEST_F(NetworkChangeTest, TheServerDecidesAndTheAccountFollows) {
  for (const auto* refusal : {R"({"success": false})", "{}", "[]"}) {
    answerWith(pack(refusal));
    EXPECT_EQ(endOf(connect), "SOCIAL_NETWORK_NOT_CHANGED") << refusal;
    EXPECT_EQ(Settings::NETWORK(), "gst");
  }
  EXPECT_EQ(endOf(SocialNetwork::disconnect), "SOCIAL_NETWORK_NOT_CHANGED") << "a guest is connected nowhere";

  answerWith(pack(R"({"success": 1, "choose_balance": {"guest": {"coins": 1}, "social": {"coins": 2}}})"));
  EXPECT_EQ(endOf(connect), "SOCIAL_NETWORK_CHOOSE_BALANCE");
  EXPECT_THAT(allAsked().back().body, AllOf(HasSubstr("eid=7%7Cfb"), HasSubstr("act=changeNetwork&ak=secret"),
                                            HasSubstr("external_data=login%20of%207")));

  answerWith(pack(WELCOME));
  EXPECT_EQ(endOf([] { SocialNetwork::setActiveBalance("social"); }), "SOCIAL_NETWORK_CHANGED");
  EXPECT_TRUE(SocialNetwork::isFacebook());
  EXPECT_EQ(Framework::user().ExternalID(), "7|fb");
  EXPECT_EQ(Framework::user().AuthKey(), "new");
  EXPECT_EQ(Framework::user().Money(), 12);
  EXPECT_TRUE(happens([] { return Friends::friendsLoaded(); }));
  EXPECT_EQ(Framework::user().FirstName(), "Nina");
  EXPECT_EQ(Friends::allFriends(), (Friends::Ids{"8|fb", "9|fb"}));
  EXPECT_EQ(Friends::notInAppFriends(), Friends::Ids{"9|fb"});

  answerWith(pack(R"({"success": 1, "userAuthData": {"network": "gst", "authKey": "guest's"}})"));
  EXPECT_EQ(endOf(SocialNetwork::disconnect), "LOGGED_OUT");
  EXPECT_TRUE(SocialNetwork::isGuest());
  EXPECT_EQ(Framework::user().ExternalID(), "device|gst");
  EXPECT_EQ(Framework::user().AuthKey(), "guest's");
}

// It may ask which game is his, and shows how far each has come.
TEST_F(NetworkChangeTest, TheServerFirstHearsWhatTheGuestHasWon) {
  DeviceSettingsManager::init();
  Settings::USER_AUTH_DATA().set("idExternal", "device|gst");
  Settings::OFFLINE_BEHAVIOUR() = true;
  WaitingCalls::keep(Value::map({{"action", "end_game"}}));
  answerWith([](const httplib::Request& request, httplib::Response& response) {
    response.set_content(pack(WELCOME), "application/octet-stream");
    if (request.body.find("end_game") != request.body.npos) response.status = 500;
  });
  EXPECT_EQ(endOf(connect), "SOCIAL_NETWORK_NOT_CHANGED");
  answerWith(pack(WELCOME));
  EXPECT_EQ(endOf(connect), "SOCIAL_NETWORK_CHANGED");
  EXPECT_THAT(allAsked().front().body, HasSubstr("action=end_game"));
  EXPECT_TRUE(WaitingCalls::isEmpty());
}

TEST_F(NetworkChangeTest, WhoeverComesBackSeesWhatHeHasDoneElsewhere) {
  answerWith(pack(R"({"success": true, "account": {"Money": 1050, "Lives": 5}})"));
  device->setActive(false);
  device->setActive(true);
  EXPECT_TRUE(happens([] { return Framework::user().Money() == 1050; }));
}

TEST_F(NetworkChangeTest, BeforeTheGameThePlayerChoosesWhetherToLogIn) {
  constexpr Point LOG_IN{300, 440}, GUEST{400, 540};
  int settled = 0;
  const auto ask = [&] { MobilePreConnectToFacebook::enter([&] { ++settled; }); };
  MobilePreloader::show();
  turns(1);
  const auto nodes = MobilePreloader::preloaderSprite()->childCount();

  ask();
  network.playerAgrees = false;  // he changes his mind in the network's own dialog
  EXPECT_EQ(endOf([&] {
              tap(LOG_IN);
              tap(GUEST);  // only one thing at a time
            }),
            "SOCIAL_NETWORK_NOT_CHANGED");
  turns(60);
  EXPECT_EQ(settled, 0) << "he can choose again";

  network.playerAgrees = true;
  answerWith(pack(WELCOME));
  EXPECT_EQ(endOf([&] { tap(LOG_IN); }), "SOCIAL_NETWORK_CHANGED");
  turns(25);
  EXPECT_EQ(settled, 0) << "the sign is still leaving";
  turns(5);
  EXPECT_EQ(settled, 1);

  Settings::USER_AUTH_DATA() = Value::map({{"network", "fb"}, {"connected", "1"}});
  ask();
  EXPECT_TRUE(happens([&] { return settled == 2; })) << "whoever is logged in isn't asked";
  Settings::USER_AUTH_DATA() = Value();
  ask();
  press(Key::BACK);
  turns(30);
  EXPECT_EQ(settled, 3);
  EXPECT_EQ(MobilePreloader::preloaderSprite()->childCount(), nodes);
}

// The network's program on the phone is broken. Whoever was logged in plays all the same.
TEST_F(NetworkChangeTest, ANetworkThatIsNeverReadyKeepsNobodyWaiting) {
  SocialNetwork::getSNProcesor("fb").setReady(false);
  Settings::USER_AUTH_DATA() = Value::map({{"network", "fb"}, {"connected", "1"}, {"authKey", "his"}});
  MobilePreloader::show();
  bool isSettled = false;
  MobilePreConnectToFacebook::enter([&] { isSettled = true; });
  turns(30);
  EXPECT_FALSE(isSettled);
  EXPECT_TRUE(happens([&] { return isSettled; }));
  EXPECT_TRUE(SocialNetwork::isFacebook());
  EXPECT_EQ(Settings::USER_AUTH_DATA()["authKey"].text(), "his");
  EXPECT_EQ(endOf(connect), "SOCIAL_NETWORK_NOT_CHANGED") << "a guest can choose again";

  int questions = 0;
  SocialNetwork::addEventListener(SocialNetworkEvents::EXTERNAL_USER_ID_RECEIVED,
                                  listener([&](const Event&) { ++questions; }));
  SocialNetwork::getSNProcesor("fb").setReady(true);
  turns(30);
  EXPECT_EQ(questions, 0) << "nobody is asked in the middle of the game";
}

TEST_F(NetworkChangeTest, ThePlayerSeesBothGamesAndKeepsOne) {
  answerWith(pack(WELCOME));
  const Value games = Value::map({{"guest", Value::map({{"progress", 50}, {"level", 40}, {"coins", 3}})},
                                  {"social", Value::map({{"progress", "100"}, {"level", 80}})}});
  for (const std::string_view side : {"Guest", "Social"}) {
    MobilePreConnectToFacebookChooseLogin::show(games);
    const auto dialog = std::dynamic_pointer_cast<Container>(Framework::stage().children().back());
    EXPECT_EQ(LayoutBuilder::find(dialog, "guestProgress|progressLine")->x(), 74);
    EXPECT_EQ(LayoutBuilder::find(dialog, "socialProgress|progressLine")->x(), 143);
    const auto key = dialog->childNamed("btn" + std::string(side));
    turns(2 * TouchRouter::SIGHT);
    EXPECT_EQ(endOf([&] { tap(key->boundsIn(Framework::stage()).center()); }), "SOCIAL_NETWORK_CHANGED");
    const auto choice = HasSubstr(side == "Guest" ? "activeBalance=guest" : "activeBalance=social");
    EXPECT_THAT(allAsked(), Contains(Field(&Asked::body, choice)));
    EXPECT_EQ(Framework::stage().children().size(), withoutBox);
  }
}

}  // namespace

}  // namespace ravelo
