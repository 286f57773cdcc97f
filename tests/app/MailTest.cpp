#include <gmock/gmock.h>
#include <unistd.h>

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "BadServer.h"
#include "HeadlessGame.h"
#include "account/mail/MailGroup.h"
#include "account/mail/MessageCenter.h"
#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/transport/Http.h"
#include "server/GameClient.h"

namespace ravelo {

namespace {

using Ids = std::vector<std::string>;

// Two players on one server: this game's, and a friend who speaks to the server by himself.
class MailBetweenFriends : public testing::Test {
 protected:
  void SetUp() override {
    std::filesystem::remove_all(folder);
    friendsGame.enter();
    for (const char* success : {"1", "0"}) {
      friendsGame.lobby("new_game", {{"level", "1"}});
      friendsGame.lobby("end_game", {{"level", "1"}, {"success", success}, {"score", "100"}});
    }
    game = std::make_unique<HeadlessGame>(folder, server.address());
    ASSERT_TRUE(happens([] { return Framework::applicationIsReady(); }));
    loseLevel();
    ASSERT_TRUE(happens([] { return !inbox().empty(); }));
    CommonVariables::MainApp().callLobby(
        "get_4_best_scores", Value::map({{"level", 1}, {"friends", "[]"}}),
        [this](const Value& answer) { friendsId = answer["all"][0]["idExternal"].toText(); });
    ASSERT_TRUE(happens([this] { return !friendsId.empty(); }));
  }
  void TearDown() override {
    game.reset();
    std::filesystem::remove_all(folder);
  }

  testing::AssertionResult happens(const std::function<bool()>& condition) const {
    return game->happens(condition);
  }
  // With the first lost life comes the welcome gift.
  static void loseLevel() {
    const auto level = [] { return Value::map({{"level", 1}}); };
    CommonVariables::MainApp().callLobby("new_game", level(), {});
    CommonVariables::MainApp().callLobby("end_game", level(),
                                         [](const Value&) { MessageCenter::updateMessages(); });
  }
  static const std::vector<Mail>& inbox() { return CommonVariables::UsersMessages().list(); }
  Value askFriendsGame(std::string_view action, GameClient::Fields fields = {}) {
    return friendsGame.post("messageCenter.php", "authKey", action, fields);
  }
  // What this game shows is what the server knows, once all is said.
  void expectAgreement() {
    ASSERT_TRUE(happens([] { return !Http::waitingSyncRequests(); }));
    const int coins = Framework::user().Money(), lives = Framework::user().Life();
    const auto boosters = Framework::user().PowerUpsCount();
    bool isAnswered = false;
    CommonVariables::MainApp().callLobby("auth", Value::map(), [&](const Value& answer) {
      EXPECT_EQ(answer["account"]["Money"].toInt(), coins);
      EXPECT_EQ(answer["account"]["Lives"].toInt(), lives);
      int owned = 0;
      for (const auto& item : answer["account"]["items"].items())
        owned += item["amount"].toInt();
      EXPECT_EQ(owned, boosters);
      isAnswered = true;
    });
    ASSERT_TRUE(happens([&] { return isAnswered; }));
  }

  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("ravelo_mail_" + std::to_string(getpid()));
  ServerProgram realServer;
  BadServer server{realServer};
  GameClient friendsGame{realServer, "a friend's device"};
  std::string friendsId;
  std::unique_ptr<HeadlessGame> game;
};

TEST_F(MailBetweenFriends, GiftsAndHelpGoBothWays) {
  Ids gifted{"?"}, asked{"?"}, giftedAgain{"?"};
  MessageCenter::sendGift({friendsId, "nobody|gst"}, "coins", 1, [&](const Ids& ids) { gifted = ids; });
  MessageCenter::sendHelpRequest({friendsId}, "coins", 1, [&](const Ids& ids) { asked = ids; });
  ASSERT_TRUE(happens([&] { return gifted != Ids{"?"} && asked != Ids{"?"}; }));
  MessageCenter::sendGift({friendsId}, "life", 1, [&](const Ids& ids) { giftedAgain = ids; });
  ASSERT_TRUE(happens([&] { return giftedAgain != Ids{"?"}; }));
  EXPECT_EQ(gifted, Ids{friendsId});
  EXPECT_EQ(asked, Ids{friendsId});
  EXPECT_EQ(giftedAgain, Ids()) << "one a day";

  // The friend opens his mail, and so he helps; then he writes himself.
  std::string opened, me;
  const Value friendsInbox = askFriendsGame("get_messages");
  for (const auto& [id, mail] : friendsInbox.entries()) {
    opened += id + ',';
    if (mail["type"].text() == "help_request") me = mail["from"].toText();
  }
  askFriendsGame("handle_messages", {{"message_ids", opened}});
  EXPECT_EQ(friendsGame.lobby("auth")["account"]["Money"].toInt(), 30 + 10 + 2);
  const auto write = [&](std::string_view message) {
    askFriendsGame("send_message", {{"to", me}, {"message", message}});
  };
  write(R"({"code": "gift", "actions": {"currency": "boosters"}})");
  write(R"({"code": "help_request", "actions": {"currency": "life"}})");

  realServer.edit("UPDATE players SET lives = 1, life_time = unixepoch()");
  MessageCenter::updateMessages();
  ASSERT_TRUE(happens([] { return inbox().size() == 4 && Framework::user().Life() == 1; }));
  const auto groups = MailGroup::of(inbox());
  ASSERT_EQ(groups.size(), 3U);
  EXPECT_EQ(groups[0].amount(), 10 + 2) << "the welcome gift and the friend's help";
  EXPECT_TRUE(groups[0].accept() && groups[1].accept());
  groups[2].sendHelp();
  ASSERT_TRUE(happens([] { return inbox().empty(); }));
  expectAgreement();
  EXPECT_EQ(Framework::user().Money(), 30 + 10 + 2);
  EXPECT_EQ(Framework::user().PowerUpsCount(), 1);
  const Value help = askFriendsGame("get_messages");
  ASSERT_EQ(help.size(), 1U);
  EXPECT_EQ(help.entries()[0].value["type"].text(), "help_response");
}

TEST_F(MailBetweenFriends, ALostAnswerIsMadeUpFor) {
  realServer.edit("UPDATE players SET lives = 1, life_time = unixepoch()");
  CommonVariables::MainApp().updateUserData();
  ASSERT_TRUE(happens([] { return Framework::user().Life() == 1; }));
  server.misbehave(BadServer::Manner::LOSES_ANSWER, "handle_messages");
  MailGroup::of(inbox()).front().accept();
  ASSERT_TRUE(happens([this] { return server.badAnswers() > 0; }));
  server.behave();
  ASSERT_TRUE(happens([] { return inbox().empty() && Framework::user().Money() == 40; }));
  expectAgreement();
}

TEST_F(MailBetweenFriends, WithoutTheServerThePlayerHearsOfIt) {
  realServer.edit("UPDATE players SET lives = 1, life_time = unixepoch()");
  CommonVariables::MainApp().updateUserData();
  ASSERT_TRUE(happens([] { return Framework::user().Life() == 1; }));
  const auto gift = MailGroup::of(inbox()).front();
  int answers = 0;
  server.misbehave(BadServer::Manner::HANGS_UP, "authKey");
  gift.accept([&] { ++answers; });
  const auto box = HeadlessGame::textsOf(
      {"DONT_CONNECT_TO_FACEBOOK_TITLE", "DONT_CONNECT_TO_FACEBOOK_DESCRIPTION", "BUTTON_TRY_AGAIN"});
  ASSERT_TRUE(happens([&] { return HeadlessGame::openBox() == box; }));
  EXPECT_EQ(answers, 1);
  EXPECT_EQ(inbox().size(), 1U);
  server.behave();
  game->pressButton();
  gift.accept([&] { ++answers; });
  ASSERT_TRUE(happens([&] { return answers == 2; }));
  expectAgreement();
  EXPECT_EQ(Framework::user().Money(), 40);
}

TEST_F(MailBetweenFriends, WhoseGiftCantBeSentIsTold) {
  const auto box = HeadlessGame::textsOf({"ERROR", "REQUEST_ERROR_DESCRIPTION", "OK"});
  server.misbehave(BadServer::Manner::HANGS_UP, "send_message");
  MessageCenter::sendGift({friendsId}, "life");
  EXPECT_TRUE(happens([&] { return HeadlessGame::openBox() == box; }));
}

TEST_F(MailBetweenFriends, AGiftThatIsTakenTwiceComesOnce) {
  realServer.edit("UPDATE players SET lives = 1, life_time = unixepoch()");
  CommonVariables::MainApp().updateUserData();
  ASSERT_TRUE(happens([] { return Framework::user().Life() == 1; }));
  const auto gift = MailGroup::of(inbox()).front();
  int answers = 0;
  for (int i = 0; i < 2; ++i) {
    gift.accept([&] { ++answers; });
    MessageCenter::updateMessages(false);
  }
  ASSERT_TRUE(happens([&] { return answers == 2; }));
  EXPECT_TRUE(inbox().empty());
  expectAgreement();
  EXPECT_EQ(Framework::user().Money(), 40);
}

}  // namespace

}  // namespace ravelo
