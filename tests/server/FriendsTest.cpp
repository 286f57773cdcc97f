#include <gtest/gtest.h>

#include <array>
#include <chrono>
#include <map>
#include <string>
#include <string_view>
#include <thread>

#include "GameClient.h"

namespace ravelo {
namespace {

using namespace std::chrono_literals;

constexpr std::array<std::string_view, 3> CURRENCIES{"life", "coins", "boosters"};

// A player who keeps his own books, and asks again until he has an answer.
class Friend {
 public:
  Friend(const ServerProgram& server, const std::string& device) : client(server, device) { client.enter(); }

  Value ask(std::string_view endpoint, std::string_view keyField, std::string_view action,
            GameClient::Fields fields = {}) {
    Value answer = client.post(endpoint, keyField, action, fields);
    while (answer.isMissing()) {
      std::this_thread::sleep_for(5ms);
      answer = client.repeat();
    }
    return answer;
  }
  Value mail(std::string_view action, GameClient::Fields fields = {}) {
    return ask("messageCenter.php", "authKey", action, fields);
  }
  Value account() { return ask("lobby.php", "authKey", "auth")["account"]; }

  void write(std::string_view code, std::string_view currency, const std::string& receiver) {
    const std::string message = R"({"code": ")" + std::string(code) + R"(", "actions": {"currency": ")" +
                                std::string(currency) + R"("}})";
    EXPECT_TRUE(mail("send_message", {{"to", receiver}, {"message", message}})[receiver].toFlag())
        << message << " counts as sent, however often it went out";
  }

  // Opens all that is there. The friend's requests are answered by it.
  void openMail() {
    const Value inbox = mail("get_messages");
    std::string ids;
    for (const auto& [id, message] : inbox.entries())
      ids += id + ',';
    const Value opened = mail("handle_messages", {{"message_ids", ids}});
    for (const auto& [id, message] : inbox.entries()) {
      EXPECT_TRUE(opened[id].toFlag()) << "nobody else can have opened it";
      if (message["type"].text() != "help_request")
        received[message["actions"]["currency"].toText()] += message["actions"]["amount"].toInt();
    }
  }

  GameClient client;
  std::string name;
  std::map<std::string, int, std::less<>> received;
};

// For days, two players send each other gifts, ask for help and give it, both at once, while the server is
// killed again and again.
TEST(FriendsTest, AccountsAgreeWhateverIsCutOff) {
  constexpr int DAYS = 9;
  ServerProgram server;
  std::array<Friend, 2> friends{Friend(server, "Ada"), Friend(server, "Bo")};
  server.edit("UPDATE players SET public_id = 'friend' || id");
  friends[0].name = "friend1|gst";
  friends[1].name = "friend2|gst";

  int gainedLives[2] = {};
  for (int day = 0; day < DAYS; ++day) {
    server.edit("UPDATE players SET lives = 0, life_time = unixepoch(); UPDATE mail SET sent = sent - 86400");
    std::array<std::thread, 2> players;
    for (std::size_t i = 0; i < 2; ++i) {
      players[i] = std::thread([&, i] {
        Friend& me = friends[i];
        const std::string& other = friends[1 - i].name;
        const auto today = static_cast<std::size_t>(day);
        me.write("gift", CURRENCIES[(today + i) % 3], other);
        me.openMail();
        me.write("help_request", CURRENCIES[(today / 3 + i) % 3], other);
        me.openMail();
      });
    }
    for (int kill = 0; kill < 2; ++kill) {
      std::this_thread::sleep_for((day * 7 + kill) % 30 * 1ms);
      server.kill();
      server.start();
    }
    for (auto& player : players)
      player.join();
    for (int round = 0; round < 2; ++round)  // the answers to the last requests
      for (Friend& player : friends)
        player.openMail();
    for (std::size_t i = 0; i < 2; ++i) {
      gainedLives[i] += friends[i].account()["Lives"].toInt();
      const std::string& other = friends[1 - i].name;
      const Value known = friends[i].ask("friends.php", "auth_key", "", {{"ids", other}})["friends"][other];
      EXPECT_EQ(known["Gift"].toInt() + known["HelpRequest"].toInt(), 0) << "he had both today";
    }
  }

  for (std::size_t i = 0; i < 2; ++i) {
    Friend& player = friends[i];
    const Value account = player.account();
    EXPECT_EQ(account["Money"].toInt(), 30 + player.received["coins"]);
    EXPECT_EQ(account["items"][0]["amount"].toInt(), player.received["boosters"]);
    EXPECT_EQ(gainedLives[i], player.received["life"]);
    EXPECT_EQ(player.mail("get_messages").size(), 0U);
    // A third of the gifts and of the answers to his requests each.
    EXPECT_EQ(player.received,
              (decltype(player.received){
                  {"life", 2 * DAYS / 3}, {"coins", 2 * 2 * DAYS / 3}, {"boosters", 2 * DAYS / 3}}));
  }
}

}  // namespace
}  // namespace ravelo
