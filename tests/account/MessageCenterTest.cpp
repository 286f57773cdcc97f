#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "account/friends/Friends.h"
#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "account/mail/MessageCenter.h"
#include "account/player/FwUser.h"
#include "base/Text.h"
#include "engine/ServerRun.h"
#include "engine/core/CommonVariables.h"
#include "engine/events/FwEventType.h"
#include "engine/settings/Settings.h"
#include "engine/setup/Urls.h"
#include "engine/transport/Http.h"

namespace ravelo {

namespace {

using testing::HasSubstr;
using testing::StartsWith;

// A player with two friends on a network.
struct MessageCenterTest : ServerRun {
  MessageCenterTest() {
    Settings::setSetting("PROTO", "");
    Settings::setSetting("HTTP_SERVER", address);
    Settings::setSetting("HTTP_SERVER_PATH", "");
    Settings::setSetting("NETWORK", "fb");
    Urls::setUrls();
    Framework::user().setAuthKey("key");

    for (const auto* id : {"1|fb", "2|fb"}) {
      auto user = std::make_shared<FwUser>();
      user->setExternalID(id);
      user->isApp = true;
      SocialNetwork::addUser(id, user);
      SocialNetwork::FriendsIDs().emplace_back(id);
    }
    Friends::updateFriendsLists();
  }
};
using Ids = std::vector<std::string>;

TEST_F(MessageCenterTest, AFriendWhoGotAGiftIsNotOfferedForAnother) {
  CommonVariables::Messages() = Json::parse(R"([{"code": "gift", "type": "gift"}])");
  CommonVariables::GiftDescriptions() = Json::parse(R"({"gift": {"boosters": 2}})");
  answerWith(pack(R"({"1|fb": true, "2|fb": false})"));
  Ids reached;
  MessageCenter::sendGift(
      {"1|fb", "2|fb"}, "powerups", 1, [&](const Ids& told) { reached = told; }, MessageCenter::Route::GAME);
  ASSERT_TRUE(happens([&] { return !reached.empty(); }));
  EXPECT_EQ(reached, Ids{"1|fb"});
  EXPECT_THAT(allAsked()[0].address, HasSubstr("/messageCenter.php?"));
  EXPECT_THAT(
      Text::percentDecode(allAsked()[0].body),
      StartsWith(R"(to=1|fb,2|fb&message={"code":"gift","actions":{"amount":2,"currency":"boosters"},)"
                 R"("tokensValues":{"amount":2,"currency":"boosters"}}&action=send_message&authKey=key&)"));
  EXPECT_EQ(Friends::giftedFriends(), Ids{"1|fb"});
  EXPECT_EQ(Friends::notGiftedFriends(), Ids{"2|fb"});
  EXPECT_EQ(SocialNetwork::getUser("1|fb")->Gift(), 0);

  // A network speaks of friends by their bare ids.
  answerWith(pack(R"({"2": true})"));
  MessageCenter::sendGift({"2"}, "life", 1, {}, MessageCenter::Route::GAME);
  ASSERT_TRUE(happens([] { return Friends::notGiftedFriends().empty(); }));
  EXPECT_EQ(Friends::giftedFriends(), (Ids{"1|fb", "2|fb"}));
}

TEST_F(MessageCenterTest, WhoseGiftMetAHotelsPageHearsOfIt) {
  answerWith("<html>Which room are you in?</html>");
  MessageCenter::sendGift({"1|fb"}, "life");
  EXPECT_TRUE(boxOpens());
  EXPECT_EQ(Friends::giftedFriends(), Ids{});
}

TEST_F(MessageCenterTest, OnlyAnInboxReplacesTheInbox) {
  struct Hearer : Lifetime {
    void hear() { ++updates; }
    int updates = 0;
  } hearer;
  Framework::addEventListener(FwEventType::MESSAGES_UPDATED, hearer.listener(&Hearer::hear));
  answerWith(pack(R"({"7": {"id": 7, "type": "gift"}})"));
  MessageCenter::updateMessages(false);
  ASSERT_TRUE(happens([&] { return hearer.updates == 1; }));

  for (const auto& broken : {pack("false"), pack(R"({"success": false, "error": "key"})"),
                             std::string("<html>Bad gateway</html>"), std::string()}) {
    answerWith(broken);
    const auto answered = Http::requestsLog().size();
    MessageCenter::updateMessages(false);
    ASSERT_TRUE(happens([&] { return Http::requestsLog().size() > answered; }));
  }
  answerWith(pack("true"));
  Value read;
  MessageCenter::readMessage(7, [&](const Value& answer) { read = answer; });
  ASSERT_TRUE(happens([&] { return read.isSuccess(); }));
  EXPECT_EQ(MessageCenter::getUnreadedCounter("gift"), 0);
  EXPECT_EQ(hearer.updates, 1);
  EXPECT_EQ(MessageCenter::getCounter("gift"), 1);

  answerWith(pack(R"({"7": true})"));
  std::vector<Mail> opened;
  MessageCenter::handleMessage(7, [&](const auto& mails) { opened = mails; });
  ASSERT_TRUE(happens([&] { return opened.size() == 1; }));
  EXPECT_THAT(allAsked().back().body, StartsWith("message_id=7&action=handle_message&"));
}

TEST_F(MessageCenterTest, TheGameServerTellsMoreOfFriends) {
  answerWith(pack(R"({"friends": {"1|fb": {"firstName": "Ada", "Level": 7, "Gift": 0}, "9|fb": {}},
                      "levels": {"7": "1|fb"}})"));
  Settings::FB_ENABLED() = true;
  Friends::loadFriendsInfo();
  SocialNetwork::dispatchEventWith(SocialNetworkEvents::EXTERNAL_FRIENDS_DATA_LOADED);
  ASSERT_TRUE(happens([] { return Friends::lastLevelsFriends()["7"].toText() == "1|fb"; }));
  ASSERT_EQ(allAsked().size(), 2U);
  EXPECT_THAT(allAsked()[0].address, HasSubstr("/friends.php?"));
  EXPECT_THAT(Text::percentDecode(allAsked()[0].body), StartsWith("ids=1|fb,2|fb&auth_key=key&"));
  EXPECT_THAT(Text::percentDecode(allAsked()[1].body),
              StartsWith(R"(authKey=key&action=get_friends_levels_for_map&friends=["1|fb","2|fb"]&)"));
  EXPECT_EQ(SocialNetwork::getUser("1|fb")->Level(), 7);
  EXPECT_EQ(Friends::giftedFriends(), Ids{"1|fb"});
  EXPECT_EQ(Friends::allFriends(), (Ids{"1|fb", "2|fb"}));
}

TEST_F(MessageCenterTest, WithoutTheGameServerFriendsCanBeAskedForAgain) {
  struct Hearer : Lifetime {
    void hear() { ++failures; }
    int failures = 0;
  } hearer;
  SocialNetwork::addEventListener(SocialNetworkEvents::EXTERNAL_FRIENDS_DATA_LOAD_FAILED,
                                  hearer.listener(&Hearer::hear));
  answerWith("<html>Which room are you in?</html>");
  for (int attempt = 1; attempt <= 2; ++attempt) {
    Friends::loadFriendsInfo();
    SocialNetwork::dispatchEventWith(SocialNetworkEvents::EXTERNAL_FRIENDS_DATA_LOADED);
    ASSERT_TRUE(happens([&] { return hearer.failures == attempt; }));
    server.stop();
  }
  EXPECT_FALSE(Friends::friendsLoaded());
}

}  // namespace

}  // namespace ravelo
