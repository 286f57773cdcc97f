#include <gtest/gtest.h>

#include <algorithm>
#include <string>

#include "NetworkPhone.h"
#include "account/boosters/UserBoosters.h"
#include "account/friends/Friends.h"
#include "account/friends/SocialNetwork.h"
#include "account/mail/Inbox.h"
#include "account/mail/MessageCenter.h"
#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "base/Json.h"
#include "engine/core/CommonVariables.h"
#include "engine/settings/Settings.h"
#include "screens/friends/FriendPickers.h"
#include "screens/shop/Shops.h"

namespace ravelo {

namespace {

// Friends on a social network, who play what is shipped.
struct PlayersOnANetwork : testing::Test {
  static std::string whoPlays() {
    auto& user = Framework::user();
    return user.ExternalID() + " " + user.FirstName() + ", level " + std::to_string(user.Level()) +
           ", coins " + std::to_string(static_cast<int>(user.Money())) + ", picks " +
           std::to_string(UserBoosters::getCountByName("gb_pick"));
  }
  void owns(const std::string& condition, int level, int coins, int picks) const {
    server.edit("UPDATE players SET level = " + std::to_string(level) + ", coins = " + std::to_string(coins) +
                " WHERE " + condition);
    if (picks > 0)
      server.edit("INSERT INTO items (player, code, amount) SELECT id, 'gb_pick', " + std::to_string(picks) +
                  " FROM players WHERE " + condition);
  }
  static const std::vector<Mail>& inbox() { return CommonVariables::UsersMessages().list(); }
  // Whose lives are sent for is chosen in the dialog on top: all.
  static void sendToAll(NetworkPhone& phone) {
    ASSERT_TRUE(phone.happens([&] { return phone.game->tap("select_all"); }));
    phone.game->turns(10);
    ASSERT_TRUE(phone.game->tap("btn_send"));
    ASSERT_TRUE(phone.happens([&] { return !phone.network->posts.empty(); }));
    ASSERT_TRUE(phone.isReady());
  }
  static void readMail(NetworkPhone& phone, std::size_t letters) {
    MessageCenter::updateMessages();
    ASSERT_TRUE(phone.happens([&] { return inbox().size() == letters; }));
    ASSERT_TRUE(phone.isReady());
  }

  ServerProgram server{SHIPPED_CONTENT};
  NetworkPhone phone{server, "phone"}, otherPhone{server, "other"};
};

TEST_F(PlayersOnANetwork, EachLoginOpensItsOwnGameUntilThePlayerLogsOut) {
  otherPhone.launch();
  ASSERT_TRUE(otherPhone.game->tapAbove("btnFacebook"));
  ASSERT_TRUE(otherPhone.isReady());
  otherPhone.putAway();
  owns("id = 1", 30, 700, 0);
  phone.launch();
  ASSERT_TRUE(phone.game->tapAbove("btnGuest"));
  ASSERT_TRUE(phone.isReady());
  owns("id = 2", 12, 40, 3);

  // He keeps the better one, and it lasts.
  phone.launch();
  ASSERT_TRUE(phone.game->tapAbove("btnFacebook"));
  ASSERT_TRUE(phone.game->tapAbove("btnSocial"));
  for (int start = 0; start < 2; ++start) {
    ASSERT_TRUE(phone.isReady());
    EXPECT_EQ(whoPlays(), "7|fb Nina, level 30, coins 700, picks 0");
    EXPECT_TRUE(SocialNetwork::isFacebook());
    phone.launch();
  }

  // Somebody else has logged in to the network there: it is she who has played as the phone's guest.
  phone.launch("8");
  ASSERT_TRUE(phone.game->tapAbove("btnGuest"));
  ASSERT_TRUE(phone.isReady());
  EXPECT_EQ(whoPlays(), "8|fb Ada, level 12, coins 40, picks 3");
  phone.launch();
  ASSERT_TRUE(phone.isReady());
  EXPECT_EQ(whoPlays(), "7|fb Nina, level 30, coins 700, picks 0");

  phone.isLoggedIn = false;
  phone.launch();
  ASSERT_TRUE(phone.game->tapAbove("btnGuest"));
  ASSERT_TRUE(phone.isReady());
  EXPECT_TRUE(SocialNetwork::isGuest());
  EXPECT_EQ(Framework::user().Level(), 12);
  EXPECT_EQ(UserBoosters::getCountByName("gb_pick"), 3);
}

TEST_F(PlayersOnANetwork, LivesGoBothWays) {
  otherPhone.launch("8");
  ASSERT_TRUE(otherPhone.game->tapAbove("btnFacebook"));
  ASSERT_TRUE(otherPhone.isReady());
  otherPhone.putAway();
  server.edit("UPDATE players SET level = 5");

  // A guest who wants to ask his friends is offered a login, and goes on with his game.
  phone.launch();
  ASSERT_TRUE(phone.game->tapAbove("btnGuest"));
  ASSERT_TRUE(phone.isReady());
  server.edit("UPDATE players SET lives = 1, level = 5, life_time = unixepoch()");
  phone.launch();
  ASSERT_TRUE(phone.game->tapAbove("btnGuest"));
  ASSERT_TRUE(phone.isReady());
  Shops::showLives();
  ASSERT_TRUE(phone.happens([&] { return phone.game->tap("BTN_ASK"); }));
  ASSERT_TRUE(phone.happens([&] { return phone.game->tap("btn_yes"); }));
  ASSERT_TRUE(phone.game->tapAbove("btnGuest"));
  ASSERT_TRUE(phone.happens([] { return Friends::friendsLoaded(); }));
  ASSERT_TRUE(phone.isReady());
  EXPECT_TRUE(whoPlays().starts_with("7|fb Nina, level 5,")) << whoPlays();

  PopupManager::showPopup<MenuSendLivesSB>();
  sendToAll(phone);
  using Post = NetworkExtension::Post;
  const auto& posts = phone.network->posts;  // a promotion may have invited somebody
  const auto gift = std::ranges::find(posts, Post::Kind::REQUEST, &Post::kind);
  ASSERT_NE(gift, posts.end());
  EXPECT_EQ(gift->receivers, NetworkExtension::Names{"8"});
  EXPECT_EQ(Json::write(gift->content).find("{amount"), std::string::npos);
  EXPECT_EQ(Friends::giftedFriends(), Friends::Ids{"8|fb"});
  PopupManager::showPopup<MenuAskLivesSB>();
  sendToAll(phone);
  EXPECT_EQ(Friends::helpRequestedFriends(), Friends::Ids{"8|fb"});
  phone.putAway();

  // Ada takes the life, which thanks Nina for it, and gives what she was asked for.
  otherPhone.launch("8");
  ASSERT_TRUE(otherPhone.isReady());
  ASSERT_TRUE(otherPhone.happens([] { return Friends::friendsLoaded(); }));
  readMail(otherPhone, 2);
  EXPECT_EQ(inbox()[0].from, "7|fb");
  int lives = Framework::user().Life();
  ASSERT_TRUE(otherPhone.game->tap("map_btn_message"));
  for (const auto* key : {"btn_accept", "btn_send"})
    ASSERT_TRUE(otherPhone.happens([&] { return otherPhone.game->tap(key); }));
  ASSERT_TRUE(otherPhone.happens([&] { return inbox().empty() && Framework::user().Life() == lives + 1; }));
  ASSERT_TRUE(otherPhone.isReady());
  otherPhone.putAway();

  phone.launch();
  ASSERT_TRUE(phone.isReady());
  readMail(phone, 2);
  lives = Framework::user().Life();
  for (const auto& letter : inbox())
    EXPECT_EQ(letter.from + " " + letter.currency, "8|fb life");
  ASSERT_TRUE(phone.game->tap("map_btn_message"));
  ASSERT_TRUE(phone.happens([&] { return phone.game->tap("btn_accept"); }));
  ASSERT_TRUE(phone.happens([&] { return inbox().empty() && Framework::user().Life() == lives + 2; }));
  phone.putAway();

  // The next day each may be given another one.
  for (const std::size_t gifted : {1, 0}) {
    otherPhone.launch("8");
    ASSERT_TRUE(otherPhone.isReady());
    ASSERT_TRUE(otherPhone.happens([] { return Friends::friendsLoaded(); }));
    EXPECT_EQ(Friends::giftedFriends().size(), gifted);
    otherPhone.putAway();
    server.close();
    server.passTime(25 * 3600);
    server.start();
  }
}

// Ben plays nowhere yet. His coming is worth something, once.
TEST_F(PlayersOnANetwork, AFriendWhoComesBringsCoins) {
  phone.launch();
  ASSERT_TRUE(phone.game->tapAbove("btnFacebook"));
  ASSERT_TRUE(phone.isReady());
  server.edit("UPDATE players SET level = 5");
  phone.launch();
  ASSERT_TRUE(phone.isReady());
  ASSERT_TRUE(phone.happens([] { return Friends::friendsLoaded(); }));
  const auto coins = Framework::user().Money();
  ASSERT_TRUE(phone.game->tap("invite"));
  ASSERT_TRUE(phone.happens([] { return Friends::invitedFriends() == Friends::Ids{"9|fb"}; }));
  ASSERT_TRUE(phone.isReady());
  for (int visit = 0; visit < 2; ++visit) {
    phone.putAway();
    otherPhone.launch("9");
    ASSERT_TRUE(visit > 0 || otherPhone.game->tapAbove("btnFacebook"));
    ASSERT_TRUE(otherPhone.isReady());
    otherPhone.putAway();
    phone.launch();
    ASSERT_TRUE(phone.isReady());
    EXPECT_EQ(Framework::user().Money(), coins + Settings::getSetting("INVITE_FRIEND_BONUS").toInt());
  }
}

}  // namespace

}  // namespace ravelo
