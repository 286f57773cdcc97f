#include <gmock/gmock.h>

#include <memory>
#include <string>
#include <vector>

#include "account/friends/Friends.h"
#include "account/friends/PermissionsManager.h"
#include "account/friends/SNProcessor.h"
#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "account/friends/ViralManager.h"
#include "account/player/FwUser.h"
#include "engine/ServerRun.h"
#include "engine/StandInNetwork.h"
#include "engine/core/Framework.h"
#include "engine/settings/Settings.h"
#include "engine/setup/GameData.h"
#include "engine/setup/Urls.h"
#include "engine/storage/SharedObjectManager.h"
#include "engine/transport/Time.h"

namespace ravelo {

namespace {

using testing::HasSubstr;
using Kind = NetworkExtension::Post::Kind;

// A player who is logged in to a network.
struct PostsTest : ServerRun {
  PostsTest() : ServerRun(std::make_unique<StandInNetwork>()) {
    Settings::setSetting("MODE", "PRODUCTION");
    Settings::setSetting("PROTO", "");
    Settings::setSetting("HTTP_SERVER", address);
    Settings::setSetting("HTTP_SERVER_PATH", "");
    Settings::setSetting("NETWORK", "fb");
    Urls::setUrls();
    SharedObjectManager::init("test");
    Framework::user().setExternalID("7|fb");
    SocialNetwork::getSNProcesor().setReady(true);
    const Value all = Value::map({{"en", "You got {amount}"}, {"ru", "Вам {amount}"}});
    GameData::viralTokens() = Value::map(
        {{"beaten",
          Value::map({{"title", all}, {"image", Value::map({{"en", "{token_id}_{network}.png"}})}})},
         {"invite", Value::map({{"title", all}})}});
    answerWith(pack(Value("post-5")));
    for (const auto type :
         {SocialNetworkEvents::FEED_SUCCESS, SocialNetworkEvents::FEED_FAIL,
          SocialNetworkEvents::PUBLISH_STORY_SUCCESS, SocialNetworkEvents::PUBLISH_STORY_FAIL,
          SocialNetworkEvents::FRIENDS_INVITE_DONE})
      SocialNetwork::addEventListener(type,
                                      listener([this](const Event& event) { end = event.type.substr(21); }));
  }
  std::string endOf(const std::function<void()>& post) {
    end.clear();
    post();
    EXPECT_TRUE(happens([this] { return !end.empty(); }));
    return end;
  }

  StandInNetwork& network = static_cast<StandInNetwork&>(*device->network());
  std::string end;
};

TEST_F(PostsTest, AWallShowsAKindOfPostThreeTimesADay) {
  const auto post = [this] {
    return endOf([] { ViralManager::feed("beaten", Value::map({{"amount", 5}})); });
  };
  network.playerAgrees = false;
  EXPECT_EQ(post(), "FEED_FAIL") << "he didn't allow it";
  network.playerAgrees = true;
  for (int times = 0; times < 4; ++times)
    EXPECT_EQ(post(), "FEED_SUCCESS");
  ASSERT_EQ(network.posts.size(), 3U);
  const auto& seen = network.posts.front();
  EXPECT_EQ(seen.receivers, NetworkExtension::Names{"me"});
  EXPECT_EQ(seen.content["title"].toText(), "You got 5");
  EXPECT_THAT(seen.content["image"].toText(), HasSubstr("beaten_fb.png?v="));
  EXPECT_EQ(seen.parameters["pid"].toText(), "post-5");
  EXPECT_EQ(seen.parameters["ref"].toText(), "beaten");

  const auto aDayAgo = Value::map({{"date", Time::serverUnixTime() - 86400}, {"counter", 3}});
  SharedObjectManager::setData("feedsCounter", Value::map({{"beaten", aDayAgo}}));
  post();
  EXPECT_EQ(network.posts.size(), 4U);
  EXPECT_EQ(SharedObjectManager::getData("feedsCounter")["beaten"]["counter"].toInt(), 1);
  EXPECT_EQ(endOf([] { ViralManager::feed("unknown"); }), "FEED_FAIL");
}

TEST_F(PostsTest, OnlyWhatThePlayerWantedMayAskHim) {
  const auto publish = [this](bool isExplicit) {
    return endOf([=] { ViralManager::publishStory("games.celebrate", "victory", {}, isExplicit); });
  };
  EXPECT_EQ(publish(false), "PUBLISH_STORY_FAIL");
  EXPECT_EQ(publish(true), "PUBLISH_STORY_SUCCESS");
  EXPECT_EQ(publish(false), "PUBLISH_STORY_SUCCESS") << "now it is allowed";
  Settings::setSetting("MODE", "LOCAL");
  EXPECT_EQ(publish(true), "PUBLISH_STORY_SUCCESS");
  EXPECT_EQ(network.posts.size(), 2U) << "developers are nobody's news";
}

TEST_F(PostsTest, WhoWasInvitedIsNotOfferedAgain) {
  int invitations = 0;
  EXPECT_EQ(endOf([&] { ViralManager::invite({}, [&] { ++invitations; }); }), "FRIENDS_INVITE_DONE");
  EXPECT_EQ(Friends::invitedFriends(), Friends::Ids{"9|fb"});
  network.playerAgrees = false;
  EXPECT_EQ(endOf([&] { ViralManager::invite({"8|fb"}, [&] { ++invitations; }); }), "FRIENDS_INVITE_DONE");
  EXPECT_EQ(invitations, 1);
  EXPECT_EQ(network.posts.size(), 1U);
}

TEST_F(PostsTest, APermissionIsKnownAtOnceOrWhenThePlayerHasAnswered) {
  std::string answers;
  const auto ask = [&](const char* names) {
    PermissionsManager::requestPermission(names, [&](bool isGranted) { answers += isGranted ? '+' : '-'; });
  };
  ask("user_friends");
  EXPECT_EQ(answers, "+");
  ask("user_photos");
  ask("user_friends,publish_actions");  // nobody waits for the photos any more
  EXPECT_EQ(answers, "+");
  EXPECT_TRUE(happens([&] { return answers == "++"; }));
  network.playerAgrees = false;
  ask("user_birthday");
  EXPECT_TRUE(happens([&] { return answers == "++-"; }));
}

}  // namespace

}  // namespace ravelo
