#include <httplib.h>

#include <chrono>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "base/Amf3.h"
#include "base/Json.h"
#include "base/Zlib.h"
#include "engine/TestRun.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/events/FwEventType.h"
#include "engine/player/FwUser.h"
#include "engine/player/MessageCenter.h"
#include "engine/player/social/Friends.h"
#include "engine/player/social/SocialNetwork.h"
#include "engine/player/social/SocialNetworkEvents.h"
#include "engine/settings/Settings.h"
#include "engine/setup/Urls.h"

namespace ravelo {

namespace {

// A server on this machine that answers every call as it was told to.
struct MessageCenterTest : TestRun, Lifetime {
  MessageCenterTest() {
    server.Post(".*", [this](const httplib::Request& request, httplib::Response& response) {
      const std::lock_guard lock(mutex);
      std::string call = request.path.substr(1);
      for (const auto* field : {"action", "ids", "to", "message", "authKey", "auth_key"})
        if (request.has_param(field)) call += " " + request.get_param_value(field);
      calls.push_back(call);
      response.set_content(answers[request.path], "application/octet-stream");
    });
    server.set_keep_alive_max_count(1);  // or it would not stop at once
    const int port = server.bind_to_any_port("127.0.0.1");
    thread = std::thread([this] { server.listen_after_bind(); });
    while (!server.is_running())
      std::this_thread::yield();
    Settings::setSetting("PROTO", "http://");
    Settings::setSetting("HTTP_SERVER", "127.0.0.1:" + std::to_string(port) + "/");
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
  ~MessageCenterTest() override {
    server.stop();
    thread.join();
  }

  void answer(const std::string& path, std::string_view json) {
    const std::lock_guard lock(mutex);
    answers[path] = Zlib::compress(*Amf3::write(Json::parse(json)));
  }
  template <class Condition>
  bool waitFor(Condition condition) {
    for (int turn = 0; turn < 1000 && !condition(); ++turn) {
      turns(1);
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    return condition();
  }
  std::vector<std::string> takeCalls() {
    const std::lock_guard lock(mutex);
    return std::exchange(calls, {});
  }

  httplib::Server server;
  std::thread thread;
  std::mutex mutex;
  std::map<std::string, std::string> answers;
  std::vector<std::string> calls;
};
using Ids = std::vector<std::string>;

TEST_F(MessageCenterTest, AFriendWhoGotAGiftIsNotOfferedForAnother) {
  CommonVariables::Messages() = Json::parse(R"([{"code": "gift", "type": "gift"}])");
  CommonVariables::GiftDescriptions() = Json::parse(R"({"gift": {"boosters": 2}})");
  answer("/messageCenter.php", R"({"1|fb": true, "2|fb": false})");
  Value reached;
  MessageCenter::sendGift(
      {"1|fb", "2|fb"}, "powerups", 1, [&](const Value& told) { reached = told; },
      MessageCenter::Route::GAME);
  ASSERT_TRUE(waitFor([&] { return !reached.isMissing(); }));
  EXPECT_EQ(
      takeCalls()[0],
      R"(messageCenter.php send_message 1|fb,2|fb {"code":"gift","actions":{"amount":2,"currency":"boosters"},)"
      R"("tokensValues":{"amount":2,"currency":"boosters"}} key)");
  EXPECT_EQ(Friends::giftedFriends(), Ids{"1|fb"});
  EXPECT_EQ(Friends::notGiftedFriends(), Ids{"2|fb"});
  EXPECT_EQ(SocialNetwork::getUser("1|fb")->Gift(), 0);
}

TEST_F(MessageCenterTest, OnlyAnInboxReplacesTheInbox) {
  struct Hearer : Lifetime {
    void hear() { ++updates; }
    int updates = 0;
  } hearer;
  Framework::addEventListener(FwEventType::MESSAGES_UPDATED, hearer.listener(&Hearer::hear));
  answer("/messageCenter.php", R"({"7": {"id": 7, "type": "gift"}})");
  MessageCenter::updateMessages(false);
  ASSERT_TRUE(waitFor([&] { return hearer.updates == 1; }));

  for (const auto* broken : {"false", "<html>Bad gateway</html>", ""}) {
    {
      const std::lock_guard lock(mutex);
      answers["/messageCenter.php"] = broken;
    }
    MessageCenter::updateMessages(false);
  }
  ASSERT_TRUE(waitFor([&] {
    const std::lock_guard lock(mutex);
    return calls.size() == 4;
  }));
  turns(2);
  bool isRead = false;
  answer("/messageCenter.php", "true");
  MessageCenter::readMessage(7, [&](const Value&) { isRead = true; });
  ASSERT_TRUE(waitFor([&] { return isRead; }));
  EXPECT_EQ(hearer.updates, 1);
  EXPECT_EQ(CommonVariables::UsersMessages()["7"]["readed"].toInt(), 1);
}

TEST_F(MessageCenterTest, TheGameServerTellsMoreOfFriends) {
  answer("/friends.php", R"({"friends": {"1|fb": {"firstName": "Ada", "Level": 7, "Gift": 0}, "9|fb": {}}})");
  Friends::loadFriendsInfo();
  SocialNetwork::dispatchEventWith(SocialNetworkEvents::EXTERNAL_FRIENDS_DATA_LOADED);
  ASSERT_TRUE(waitFor([] { return Friends::friendsLoaded(); }));
  EXPECT_EQ(takeCalls(), Ids{"friends.php 1|fb,2|fb key"});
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
  server.stop();
  for (int attempt = 1; attempt <= 2; ++attempt) {
    Friends::loadFriendsInfo();
    SocialNetwork::dispatchEventWith(SocialNetworkEvents::EXTERNAL_FRIENDS_DATA_LOADED);
    ASSERT_TRUE(waitFor([&] { return hearer.failures == attempt; }));
  }
  EXPECT_FALSE(Friends::friendsLoaded());
}

}  // namespace

}  // namespace ravelo
