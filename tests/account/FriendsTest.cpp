#include <memory>
#include <string>
#include <vector>

#include "account/friends/Friends.h"
#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "account/friends/SocialNetworkPool.h"
#include "account/mail/MessageCenter.h"
#include "account/player/FwUser.h"
#include "base/Json.h"
#include "engine/TestRun.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/settings/Settings.h"
#include "engine/storage/SharedObjectManager.h"
#include "engine/transport/Time.h"

namespace ravelo {

namespace {

struct FriendsTest : TestRun, Lifetime {
  std::shared_ptr<FwUser> meet(const std::string& id, bool plays, int level, bool isFriend = true) {
    auto user = std::make_shared<FwUser>();
    user->setExternalID(id);
    user->isApp = plays;
    user->setLevel(level);
    SocialNetwork::addUser(id, user);
    if (isFriend) SocialNetwork::FriendsIDs().push_back(id);
    return user;
  }
  void note(std::string_view type) {
    SocialNetwork::addEventListener(
        type, listener([this](const Event& event) { news.emplace_back(event.type.substr(21)); }));
  }
  std::vector<std::string> news;
};
using Ids = std::vector<std::string>;

TEST_F(FriendsTest, AGuestGetsANameOnceTheNetworkIsReady) {
  note(SocialNetworkEvents::EXTERNAL_USER_DATA_LOADED);
  Framework::user().setExternalID("device|gst");
  SocialNetwork::loadInfo();
  SocialNetwork::loadInfo();
  EXPECT_TRUE(news.empty());
  turns(1);
  EXPECT_EQ(news, Ids{"EXTERNAL_USER_DATA_LOADED"});
  const auto name = Framework::user().FirstName();
  EXPECT_TRUE(name.starts_with("Guest ") && name.size() == 10) << name;
  EXPECT_EQ(SocialNetwork::getUser("device").get(), &Framework::user());
  EXPECT_TRUE(SocialNetwork::hasPermission("user_friends"));
  EXPECT_FALSE(SocialNetwork::hasPermission("user_friends,publish_actions"));
}

TEST_F(FriendsTest, WhoseNamesAreMissingWaitForTheConnection) {
  note(SocialNetworkEvents::EXTERNAL_USERS_DATA_LOADED);
  const auto friendly = meet("1|gst", true, 1);
  friendly->FirstName = "Ann";
  friendly->PhotoSocial = "stub_female";
  Settings::MOBILE() = Settings::OFFLINE_BEHAVIOUR() = true;
  SocialNetworkPool::addIDToPool("1|gst");
  turns(50);
  EXPECT_EQ(news, Ids{});
  Settings::OFFLINE_BEHAVIOUR() = false;
  EXPECT_TRUE(happens([&] { return !news.empty(); }));
}

TEST_F(FriendsTest, ListsShowPlayersFirstAndSkipStrangers) {
  meet("1|fb", false, 1);
  meet("2|fb", true, 12);
  meet("3|fb", true, 30)->Gift = 0;
  meet("4|fb", true, 40, false);
  Friends::updateFriendsLists();
  EXPECT_EQ(Friends::allFriends(), Ids{});  // guests have no friends

  Settings::setSetting("NETWORK", "fb");
  Friends::updateFriendsLists();
  EXPECT_EQ(Friends::allFriends(), (Ids{"3|fb", "2|fb", "1|fb"}));
  EXPECT_EQ(Friends::inAppFriends(), (Ids{"3|fb", "2|fb"}));
  EXPECT_EQ(Friends::giftedFriends(), Ids{"3|fb"});
  EXPECT_EQ(Friends::notGiftedFriends(), Ids{"2|fb"});
  EXPECT_EQ(SocialNetwork::getUsersIDs("app", true, false).front(), "4|fb");

  Settings::setSetting("APP_OWNER_ID", "9");
  EXPECT_EQ(SocialNetwork::prepareUsersIds({"1|fb", "2|gst", "3", "9|fb"}), (Ids{"1", "3"}));
}

TEST_F(FriendsTest, WithoutFriendsTheGameServerIsNotAsked) {
  note(SocialNetworkEvents::EXTERNAL_FRIENDS_DATA_READY);
  note(SocialNetworkEvents::INTERNAL_FRIENDS_DATA_READY);
  Friends::loadFriendsInfo();
  SocialNetwork::dispatchEventWith(SocialNetworkEvents::EXTERNAL_FRIENDS_DATA_LOADED);
  SocialNetwork::dispatchEventWith(SocialNetworkEvents::EXTERNAL_FRIENDS_DATA_LOADED);
  EXPECT_EQ(news, (Ids{"EXTERNAL_FRIENDS_DATA_READY", "INTERNAL_FRIENDS_DATA_READY"}));
  EXPECT_TRUE(Friends::friendsLoaded());
}

TEST_F(FriendsTest, TheGameBringsThreeFriendsOfItsOwn) {
  const auto bot = SocialNetwork::getUser("bot_2");
  ASSERT_TRUE(bot);
  EXPECT_TRUE(bot->isBot && bot->Sex() == FwUserConsts::MALE && !bot->FirstName().empty());
  EXPECT_EQ(Friends::getBotById("bot_2"), bot);
  EXPECT_FALSE(Friends::isBotId("bot_2|gst"));
}

TEST_F(FriendsTest, PostsAboutFriendsEndWithTheDaysNumber) {
  SharedObjectManager::init("test");
  EXPECT_FALSE(Friends::showBeatenFriendsByMap());
  Friends::setShowBeatenFriendsByMap(true);
  EXPECT_TRUE(Friends::showBeatenFriendsByMap());
  EXPECT_FALSE(Friends::showBeatenFriendsByScore());
  const auto postThreeTimes = [](int secondsAgo) {
    const auto posts = Value::map({{"date", Time::serverUnixTime() - secondsAgo}, {"counter", 3}});
    SharedObjectManager::setData("feedsCounterMapAndScore", Value::map({{"byMap", posts}}));
  };
  postThreeTimes(100);
  EXPECT_FALSE(Friends::showBeatenFriendsByMap());
  postThreeTimes(86400);
  EXPECT_TRUE(Friends::showBeatenFriendsByMap());
}

TEST_F(FriendsTest, TheInboxCountsPlainMessagesApart) {
  CommonVariables::UsersMessages().replace(Json::parse(
      R"([{"id": 1, "type": "message"}, {"id": 2, "type": "gift", "readed": 1},
          {"id": 3, "type": "help_request", "from": "game"}])"));
  EXPECT_EQ(MessageCenter::getCounter("gift"), 2);
  EXPECT_EQ(MessageCenter::getCounter("message"), 1);
  EXPECT_EQ(MessageCenter::getUnreadedCounter("gift"), 1);
  EXPECT_EQ(MessageCenter::getNoAdminMessageCount(), 2);
}

}  // namespace

}  // namespace ravelo
