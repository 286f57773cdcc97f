#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <cmath>
#include <csignal>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iterator>
#include <memory>
#include <stdexcept>
#include <thread>
#include <vector>

#include "GameClient.h"
#include "base/Base64.h"
#include "base/Json.h"
#include "base/Zlib.h"
#include "server/PlayersFile.h"
#include "server/Wheel.h"

namespace ravelo {
namespace {

// A connection that sends what it likes.
class Client {
 public:
  Client(int port, std::string_view text) : _socket(::socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<std::uint16_t>(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    if (::connect(_socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0 || !send(text))
      throw std::runtime_error("no connection");
  }
  ~Client() { ::close(_socket); }
  Client(const Client&) = delete;
  Client& operator=(const Client&) = delete;

  // False if the server has closed the connection before it had taken everything.
  bool send(std::string_view text) {
    while (!text.empty()) {
      const auto sent = ::send(_socket, text.data(), text.size(), MSG_NOSIGNAL);
      if (sent < 0) return false;
      text.remove_prefix(static_cast<std::size_t>(sent));
    }
    return true;
  }
  bool isOpen() const {
    char byte;
    return ::recv(_socket, &byte, 1, MSG_PEEK | MSG_DONTWAIT) < 0 && errno == EAGAIN;
  }

 private:
  const int _socket;
};

class ServerTest : public testing::Test {
 protected:
  Value play(std::string_view level, std::string_view success, std::string_view score = "1000") {
    player.lobby("new_game", {{"level", level}});
    return player.lobby("end_game",
                        {{"level", level}, {"success", success}, {"score", score}, {"star", "2"}});
  }

  int owned(const Value& answer, std::string_view code) const {
    for (const auto& item : answer["account"]["items"].items()) {
      if (item["subcode"].text() == code) return item["amount"].toInt();
    }
    return 0;
  }

  // With the server stopped in between.
  void change(const std::string& sql) {
    server.close();
    server.edit(sql);
    server.start();
  }

  ServerProgram server;
  GameClient player{server, "0123456789abcdef0123456789abcdef"};
};

TEST_F(ServerTest, ANewPlayerIsGreetedAndFoundAgain) {
  const Value first = player.enter();
  EXPECT_EQ(first["gameConfig"]["HTTP_SERVER"].toText(), "127.0.0.1:" + std::to_string(server.port()));
  EXPECT_FALSE(first["gameData"]["locations"][0].isNone());
  EXPECT_NE(first["gameTokens"]["LEVEL_TITLE"]["ru"].toText(), "");
  EXPECT_TRUE(first["userData"]["account"].contains("is_registr"));
  EXPECT_EQ(first["userData"]["account"]["Money"].toInt(), 30);
  EXPECT_EQ(first["userData"]["account"]["Lives"].toInt(), 5);
  EXPECT_GT(first["userData"]["stime"].toNumber(), 1.6e9);

  play("1", "1");
  const std::string oldKey = player.key;
  server.close();
  server.start();
  const Value second = player.enter();
  EXPECT_FALSE(second["userData"]["account"].contains("is_registr"));
  EXPECT_EQ(second["userData"]["account"]["Level"].toInt(), 2);
  player.key = oldKey;  // another window of the same game
  EXPECT_EQ(player.lobby("auth")["account"]["Level"].toInt(), 2);

  GameClient other(server, "another device");
  EXPECT_EQ(other.enter()["userData"]["account"]["Level"].toInt(), 1);
}

TEST_F(ServerTest, OnlyTheRightKeyOpensAnAccount) {
  player.enter();
  const std::string right = player.key;
  for (const std::string& wrong : {std::string(), right.substr(0, 63) + (right.back() == '0' ? '1' : '0'),
                                   right.substr(0, 16), std::string("' OR 1=1 --")}) {
    player.key = wrong;
    const Value answer = player.lobby("auth");
    EXPECT_FALSE(answer["success"].isSuccess()) << wrong;
    EXPECT_FALSE(answer.has("account")) << wrong;
    EXPECT_FALSE(player.setup({{"act", "getGameData"}, {"ak", wrong}}).has("userData")) << wrong;
  }
  // The identity of somebody from another network can't be checked here.
  EXPECT_FALSE(player.setup({{"act", "loadUserAuthData"}, {"eid", "12345|fb"}}).has("authKey"));

  for (int start = 0; start < 20; ++start)
    player.enter();
  player.key = right;
  EXPECT_TRUE(player.lobby("auth")["success"].isSuccess()) << "a game that has stayed open";
}

TEST_F(ServerTest, LevelsCostLivesKeepResultsAndOpenTheNext) {
  player.enter();
  EXPECT_EQ(player.lobby("new_game", {{"level", "1"}})["account"]["Lives"].toInt(), 4);
  const Value won = player.lobby(
      "end_game", {{"level", "1"}, {"success", "1"}, {"score", "500"}, {"star", "3"}, {"used_moves", "20"}});
  EXPECT_EQ(won["account"]["Lives"].toInt(), 5) << "a win gives the life back";
  EXPECT_EQ(won["account"]["Level"].toInt(), 2);
  // The answer was lost. The report comes again, and counts once.
  EXPECT_EQ(player.repeat(), won);
  EXPECT_EQ(player.lobby("auth")["account"]["total_moves"].toInt(), 20);

  const Value replayed = play("1", "1", "300")["account"]["UserLevels"]["1"];
  EXPECT_EQ(replayed["score"].toInt(), 500);
  EXPECT_EQ(replayed["star"].toInt(), 3);
  EXPECT_EQ(replayed["repeat"].toInt(), 2);
  EXPECT_EQ(replayed["try_to_pass"].toInt(), 1);

  const Value lost = play("2", "0");
  EXPECT_EQ(lost["account"]["Lives"].toInt(), 4);
  EXPECT_EQ(lost["account"]["Level"].toInt(), 2);
  EXPECT_EQ(lost["account"]["UserLevels"]["2"]["score"].toInt(), 0);

  EXPECT_FALSE(player.lobby("new_game", {{"level", "3"}})["success"].isSuccess()) << "closed";
  const Value unbegun = player.lobby("end_game", {{"level", "2"}, {"success", "1"}, {"star", "3"}});
  EXPECT_FALSE(unbegun["success"].isSuccess());
  EXPECT_EQ(unbegun["account"]["Level"].toInt(), 2);
}

TEST_F(ServerTest, LevelsThatArePlayedInTwoWindowsBothCount) {
  player.enter();
  play("1", "1");
  for (const auto* level : {"2", "1"})
    player.lobby("new_game", {{"level", level}});
  EXPECT_EQ(player.lobby("end_game", {{"level", "2"}, {"success", "1"}})["account"]["Level"].toInt(), 3);
  EXPECT_TRUE(player.lobby("end_game", {{"level", "1"}, {"success", "1"}})["success"].isSuccess());

  for (int window = 0; window < 2; ++window)
    player.lobby("new_game", {{"level", "3"}});
  const auto win = [this](std::string_view score) {
    const Value answer = player.lobby("end_game", {{"level", "3"}, {"success", "1"}, {"score", score}});
    return answer["account"]["UserLevels"]["3"]["score"].toInt();
  };
  EXPECT_EQ(win("100"), 100);
  EXPECT_EQ(win("900"), 900);
  EXPECT_EQ(win("1000"), 900) << "it was begun twice";
}

TEST_F(ServerTest, LivesRunOutAndComeBackWithTime) {
  player.enter();
  for (int i = 0; i < 5; ++i)
    play("1", "0");
  EXPECT_FALSE(player.lobby("new_game", {{"level", "1"}})["success"].isSuccess());
  change("UPDATE players SET life_time = life_time - 2 * 1800 - 100");
  const Value later = player.lobby("auth");
  EXPECT_EQ(later["account"]["Lives"].toInt(), 2);
  EXPECT_NEAR(later["stime"].toNumber() - later["account"]["LifeTime"].toNumber(), 100, 20);
}

// Lives and the daily free turn of the wheel stand for all that comes with time.
TEST_F(ServerTest, OnlyTimeThatHasPassedBringsAnything) {
  constexpr int DAY = 86400;
  const auto startWithClock = [this](int ahead, int passed = 0) {
    server.close();
    server.setClockAhead(ahead);
    server.passTime(passed);
    server.start();
  };
  const auto spin = [this] { return player.lobby("stop_wheel", {{"timezone", "0"}}).has("wheel"); };
  const auto lives = [this] { return player.lobby("auth")["account"]["Lives"].toInt(); };

  const int noon = DAY * 3 / 2 - static_cast<int>(std::time(nullptr) % DAY);  // of tomorrow
  startWithClock(noon);
  player.enter();
  change("UPDATE players SET level = 3, coins = 0");
  play("1", "0");
  EXPECT_TRUE(spin());
  change("DELETE FROM items");                          // maybe a pass
  for (const int turned : {-10 * DAY, -60, -DAY, 0}) {  // back, nearly forth again, and so on
    startWithClock(noon + turned);
    EXPECT_EQ(lives(), 4) << turned;
    EXPECT_FALSE(spin()) << turned;
  }

  startWithClock(noon + 1000 * DAY);
  EXPECT_TRUE(spin());
  change("DELETE FROM items");
  play("1", "0");
  startWithClock(noon);  // put right
  EXPECT_EQ(lives(), 4);
  EXPECT_FALSE(spin());
  startWithClock(noon, DAY);
  EXPECT_EQ(lives(), 5);
  EXPECT_TRUE(spin());
}

TEST_F(ServerTest, ALevelThatWasNeverEndedCostsOneLife) {
  player.enter();
  for (int i = 0; i < 6; ++i)
    EXPECT_EQ(player.lobby("new_game", {{"level", "1"}})["account"]["Lives"].toInt(), 4);
  EXPECT_EQ(player.lobby("end_game", {{"level", "1"}, {"success", "1"}})["account"]["Lives"].toInt(), 5);
  EXPECT_EQ(play("1", "0")["account"]["Lives"].toInt(), 4);
  EXPECT_EQ(play("1", "0")["account"]["Lives"].toInt(), 3);

  change("UPDATE players SET lives = 1, life_time = unixepoch()");
  EXPECT_EQ(player.lobby("new_game", {{"level", "1"}})["account"]["Lives"].toInt(), 0);
  for (int start = 0; start < 2; ++start)
    EXPECT_EQ(player.enter()["userData"]["account"]["Lives"].toInt(), 1) << "the game has ended in between";
  const Value late = player.lobby("end_game", {{"level", "1"}, {"success", "0"}});
  EXPECT_EQ(late["account"]["Lives"].toInt(), 0) << "but first the level was lost, as one hears only now";
}

// A game without a connection says at its next start what its player has become. It may say anything.
TEST_F(ServerTest, WhoWasAwayGetsTheLevelsThatHeCanHaveWon) {
  const std::string identity = "0123456789abcdef0123456789abcdef|gst";
  const auto tell = [&](const std::string& record) {
    const auto packed = Base64::encode(Zlib::compress(record));
    const Value answer = player.setup(
        {{"act", "getUserData"}, {"ak", player.key}, {"eid", identity}, {"full_user_data", packed}});
    if (const auto key = answer["account"]["AuthKey"].toText(); !key.empty()) player.key = key;
    return answer["account"];
  };
  player.key = "initial";
  const Value newcomer =
      tell(R"({"Level": 9, "Money": 999999, "Life": 99, "items": [{"id": 1, "amount": 9}]})");
  EXPECT_EQ(newcomer["ExternalID"].toText(), identity);
  EXPECT_EQ(newcomer["Level"].toInt(), 1) << "his levels are still to be reported";
  EXPECT_EQ(newcomer["Money"].toInt(), 30);
  EXPECT_EQ(newcomer["Lives"].toInt(), 5);
  EXPECT_EQ(newcomer["items"].size(), 0U);

  play("1", "1");
  EXPECT_EQ(tell(R"({"Level": 9})")["Level"].toInt(), 2) << "nobody wins so fast";
  change("UPDATE players SET played_until = played_until - 35");
  EXPECT_EQ(tell(R"({"Level": 9})")["Level"].toInt(), 4);
  EXPECT_EQ(tell(R"({"Level": 9})")["Level"].toInt(), 4) << "the same time brings nothing more";
  for (const char* record : {R"({"Level": -5})", R"({"Level": "x"})", "[]", "{", ""}) {
    tell(record);
    EXPECT_EQ(player.lobby("auth")["account"]["Level"].toInt(), 4) << record;
  }
  change("UPDATE players SET played_until = 1");
  const int last = tell(R"({"Level": 2000000000})")["Level"].toInt();
  EXPECT_FALSE(player.lobby("new_game", {{"level", std::to_string(last + 1)}})["success"].isSuccess());
}

TEST_F(ServerTest, LevelsPlayedWithoutAConnectionCountForTheirTime) {
  player.enter();
  const auto start = std::time(nullptr) - 40'000;
  change("UPDATE players SET life_time = life_time - 50000, played_until = " + std::to_string(start));
  const auto report = [&](std::string_view action, int hours, std::string_view success = "") {
    return player.lobby(action, {{"level", "1"},
                                 {"success", success},
                                 {"action", action},
                                 {"queued", "true"},
                                 {"time", std::to_string(start + hours * 3600)}});
  };
  for (int hour = 0; hour < 8; ++hour) {  // more than he has lives at once
    EXPECT_TRUE(report("new_game", hour)["success"].isSuccess()) << hour;
    EXPECT_TRUE(report("end_game", hour, "0")["success"].isSuccess()) << hour;
  }
  report("new_game", 9);
  EXPECT_EQ(report("end_game", 9, "1")["account"]["Level"].toInt(), 2);
  EXPECT_TRUE(report("end_game", 9, "1")["success"].isSuccess()) << "only the news of its beginning is lost";
  EXPECT_FALSE(report("end_game", 9, "0")["success"].isSuccess());

  // What is said to be long ago doesn't bring back the lives of today. But a win counts, whatever clock had
  // given the life for it.
  for (int i = 0; i < 5; ++i)
    play("1", "0");
  for (const int hour : {10, 1'000}) {
    EXPECT_EQ(report("new_game", hour)["account"]["Lives"].toInt(), 0);
    const Value won = report("end_game", hour, "1");
    EXPECT_TRUE(won["success"].isSuccess());
    EXPECT_EQ(won["account"]["Lives"].toInt(), 0);
  }
}

// The device has lost the files of those before.
TEST_F(ServerTest, AWinThatHasWaitedCountsAlone) {
  player.enter();
  play("1", "1");
  change("UPDATE players SET played_until = played_until - 60");
  const Value won = player.lobby(
      "end_game",
      {{"level", "4"}, {"success", "1"}, {"queued", "true"}, {"time", std::to_string(std::time(nullptr))}});
  EXPECT_EQ(won["account"]["Level"].toInt(), 5);
}

// Whoever dates his games back gets no more lives than time has brought, and no second gift.
TEST_F(ServerTest, ThePastBringsNothingTwice) {
  player.enter();
  const auto hours = [](int count) { return std::to_string(std::time(nullptr) - count * 3600); };
  const auto livesAfterLosses = [&](std::string_view time) {
    int score = 0;  // each report is another one
    for (int round = 0; round < 9; ++round, player.lobby("auth"))
      for (int i = 0; i < 5; ++i)
        for (const auto* action : {"new_game", "end_game"})
          player.lobby(action, {{"level", "1"},
                                {"score", std::to_string(++score)},
                                {"action", action},
                                {"queued", "true"},
                                {"time", time}});
    return player.lobby("auth")["account"]["Lives"].toInt();
  };
  change("UPDATE players SET played_until = " + hours(5) + ", life_time = " + hours(5));
  EXPECT_EQ(livesAfterLosses(hours(5)), 0);

  change("UPDATE players SET level = 20, played_until = " + hours(72));
  int gifts = 0;
  for (const int day : {0, 1, 2, 1, 2}) {
    const Value answer = player.lobby(
        "get_share_bonus", {{"reward_name", "gb_pick"}, {"queued", "true"}, {"time", hours(day * 24)}});
    gifts += answer["success"].isSuccess();
  }
  EXPECT_EQ(gifts, 1);
}

TEST_F(ServerTest, WhatIsBoughtForCoinsIsPaidExactlyOnce) {
  player.enter();
  change("UPDATE players SET coins = 20, level = 3");
  const Value bought = player.lobby("buy_product_by_coins", {{"product_code", "gb_pick_pack_0"}});
  EXPECT_TRUE(bought["success"].isSuccess());
  EXPECT_EQ(bought["account"]["Money"].toInt(), 12);
  EXPECT_EQ(owned(bought, "gb_pick"), 1);

  // The answer was lost, and the server with it. Days later, as the clock has it, the game asks again.
  server.kill();
  server.setClockAhead(3 * 86400);
  server.start();
  GameClient other(server, "other");
  other.enter();
  other.lobby("new_game", {{"level", "1"}});
  EXPECT_EQ(player.repeat(), bought);
  const Value again = player.lobby("buy_product_by_coins", {{"product_code", "gb_pick_pack_0"}});
  EXPECT_EQ(again["account"]["Money"].toInt(), 4) << "a second purchase of the same is no repeat";
  EXPECT_EQ(owned(again, "gb_pick"), 2);

  EXPECT_EQ(owned(player.lobby("decrease_booster", {{"booster_id", "gb_pick"}}), "gb_pick"), 1);
  for (const char* code :
       {"gb_pick_pack_0", "no_such_product", "coins_pack_4", "life", "prefail_pack_extra"}) {
    const Value refused = player.lobby("buy_product_by_coins", {{"product_code", code}});
    EXPECT_FALSE(refused["success"].isSuccess()) << code;
    EXPECT_EQ(refused["account"]["Money"].toInt(), 4) << code;
  }
  // On one device he plays on, on another one he has ended the same level.
  player.lobby("new_game", {{"level", "1"}});
  player.lobby("new_game", {{"level", "1"}});
  player.lobby("end_game", {{"level", "1"}});
  EXPECT_TRUE(
      player.lobby("buy_product_by_coins", {{"product_code", "prefail_pack_extra"}})["success"].isSuccess());
}

TEST_F(ServerTest, ATestPaymentDeliversAPack) {
  player.enter();
  const auto pay = [this](std::string_view product) {
    return Json::parse(player.post("billing_debug.php", "ak", "", {{"product_id", product}}).text());
  };
  EXPECT_EQ(pay("8")["status"].toText(), "1");
  const Value account = player.lobby("auth")["account"];
  EXPECT_EQ(account["Money"].toInt(), 30 + 260);
  EXPECT_EQ(account["cohort"].toText(), "payer_20");
  EXPECT_EQ(account["payerStatus"].toText(), "active_payer");
  EXPECT_EQ(account["items"][0]["subcode"].toText(), "unlimited_lives");
  EXPECT_EQ(player.lobby("new_game", {{"level", "1"}})["account"]["Lives"].toInt(), 5);
  EXPECT_TRUE(player.lobby("checkDeposit", {{"productId", "8"}}).has("status"));

  // An offer whose pack was bought is over.
  player.post("promos.php", "authKey", "promoForUserShowed", {{"promoCode", "super_deal"}});
  EXPECT_EQ(pay("9")["status"].toText(), "1");
  const Value history = player.lobby("auth")["account"]["promosHistory"];
  EXPECT_EQ(history["super_deal"]["completeCount"].toInt(), 1);
  EXPECT_GE(history["super_deal"]["last_completed_date"].toNumber(),
            history["super_deal"]["last_showed_date"].toNumber());
  EXPECT_EQ(history["super_deal2"]["completeCount"].toInt(), 0);

  for (const char* product : {"1", "999", ""}) {
    const Value failed = pay(product);
    EXPECT_EQ(failed["status"].toText(), "2") << product;
    EXPECT_NE(failed["error_code"].toInt(), 0) << product;
  }
}

TEST_F(ServerTest, TheWheelIsFreeOnceADay) {
  player.enter();
  EXPECT_FALSE(player.lobby("stop_wheel").has("wheel")) << "not before level 3";
  change("UPDATE players SET level = 3, coins = 15");
  const Value free = player.lobby("stop_wheel", {{"timezone", "0"}});
  const Value& wheel = free["wheel"];
  EXPECT_EQ(wheel["wheel_reward"], wheel["rewards_list"]["free"][wheel["wheel_id"].toInt()]);
  EXPECT_EQ(wheel["wheel_reward"]["booster_type"].text(), "gb_pick") << "the other one is locked";
  EXPECT_GT(wheel["next_free_spin_time"].toNumber(), player.lobby("auth")["stime"].toNumber());
  EXPECT_EQ(free["account"]["Money"].toInt(), 15);
  EXPECT_EQ(free["account"]["items"].size(), 1u);

  // An hour after the last midnight comes the next, for whoever moves his clock to another time zone.
  change("UPDATE players SET next_free_spin = unixepoch() - 3600");
  const auto now = player.lobby("auth")["stime"].toNumber();
  const int east = 23 - static_cast<int>(now / 3600) % 24;
  const Value moved =
      player.lobby("stop_wheel", {{"timezone", std::to_string(east > 12 ? east - 24 : east)}});
  EXPECT_GT(moved["wheel"]["next_free_spin_time"].toNumber(), now + 10 * 3600);

  const Value paid = player.lobby("stop_wheel");
  EXPECT_EQ(paid["account"]["Money"].toInt() % 500, 5) << "the price is 10, the jackpot 500";
  change("UPDATE players SET coins = 9");
  EXPECT_FALSE(player.lobby("stop_wheel").has("wheel"));
}

// Chance alone breaks these bounds less than once in a hundred thousand runs.
TEST(Wheel, DrawsByWeight) {
  constexpr int TURNS = 100000;
  constexpr double MOST_SIGMAS = 5;
  const Value sectors = Json::parse(
      R"([{"weight": 8}, {"weight": 12}, {"weight": 25}, {"weight": 0}, {"weight": 49}, {"weight": 5}, {"weight": 1}])");
  std::vector<int> drawn(sectors.size());
  for (int turn = 0; turn < TURNS; ++turn)
    ++drawn.at(static_cast<std::size_t>(Wheel::pickSector(sectors)));
  for (std::size_t sector = 0; sector < drawn.size(); ++sector) {
    const double share = sectors[sector]["weight"].toNumber() / 100;
    EXPECT_NEAR(drawn[sector], TURNS * share, MOST_SIGMAS * std::sqrt(TURNS * share * (1 - share))) << sector;
  }
}

TEST_F(ServerTest, FriendsSendGiftsThatCountOnce) {
  GameClient sender(server, "sender");
  sender.enter();
  player.enter();
  const auto mail = [](GameClient& client, std::string_view action, GameClient::Fields fields = {}) {
    return client.post("messageCenter.php", "authKey", action, fields);
  };
  play("1", "1");
  EXPECT_EQ(mail(player, "get_messages").size(), 0u) << "nothing can be taken while no life is missing";
  play("1", "0");
  play("1", "0");
  const std::string id =
      sender.lobby("get_4_best_scores", {{"level", "1"}, {"friends", "[]"}})["all"][0]["idExternal"].toText();
  EXPECT_THAT(id, testing::Not(testing::HasSubstr("0123456789abcdef0123")))
      << "who sees it could log in with it";

  const char* gift = R"({"code":"gift","actions":{"currency":"coins","amount":100000}})";
  EXPECT_EQ(mail(sender, "send_message", {{"to", id + ",nobody|gst," + id}, {"message", gift}}),
            Value::map({{id, true}, {"nobody|gst", false}}));
  EXPECT_EQ(mail(sender, "send_message", {{"to", id}, {"message", gift}}), Value::map({{id, false}}));

  const Value inbox = mail(player, "get_messages");
  ASSERT_EQ(inbox.size(), 2u) << "the welcome gift and the friend's";
  const std::string ids = inbox.entries()[0].key + ',' + inbox.entries()[1].key;
  EXPECT_TRUE(mail(player, "handle_messages", {{"message_ids", ids}})[inbox.entries()[1].key].toFlag());
  EXPECT_FALSE(mail(player, "handle_messages", {{"message_ids", ids}})[inbox.entries()[1].key].toFlag());
  EXPECT_EQ(player.lobby("auth")["account"]["Money"].toInt(), 30 + 10 + 2)
      << "the server knows what a gift is worth";
  EXPECT_EQ(mail(player, "get_messages").size(), 0u);
}

TEST_F(ServerTest, PromotionsRememberWhatWasSeen) {
  player.enter();
  EXPECT_TRUE(player.post("promos.php", "authKey", "loadPromos").has("super_deal"));
  const auto show = [this] {
    return player
        .post("promos.php", "authKey", "promoForUserShowed",
              {{"promoCode", "super_deal"}})["super_deal"]["last_showed_date"]
        .toNumber();
  };
  const double begun = show();
  change("UPDATE promotions SET shown = shown - 3600");
  EXPECT_NEAR(show(), begun - 3600, 1) << "its two hours run on";
  change("UPDATE promotions SET shown = shown - 3601");
  EXPECT_GE(show(), begun);
  const Value history =
      player.post("promos.php", "authKey", "promoForUserCompleted", {{"promoCode", "super_deal"}});
  EXPECT_GT(history["super_deal"]["last_showed_date"].toNumber(), 0);
  EXPECT_EQ(history["super_deal"]["completeCount"].toInt(), 1);
  EXPECT_EQ(player.lobby("auth")["account"]["promosHistory"], history);
}

// Whoever reads them needs all that came with them, but nobody's login.
TEST_F(ServerTest, LettersAndReportsAreKeptWholeWithoutTheirSecrets) {
  player.enter();
  const std::string login = "0123456789abcdef0123456789abcdef|gst", log(8u << 20, '?');
  const auto send = [this](const std::string& letter) {
    return player.post("zendesk.php", "", "", {{"p", Base64::encode(Zlib::compress(letter))}});
  };
  const auto letter = Value::map({{"message", "Hello!"},
                                  {"email", "me"},
                                  {"ak", player.key},
                                  {"eid", login},
                                  {"userLevel", 7},
                                  {"data", "{\"moves\":1}"},
                                  {"debug", "opened by " + login + log + "the end"}});
  for (int i = 0; i < 3; ++i)
    EXPECT_TRUE(send(Json::write(letter))["success"].isSuccess());
  EXPECT_TRUE(send("?").has("error"));
  std::string endless = R"({"message": "Hello!", "debug": [[])";
  for (int i = 0; i < 1'000'000; ++i)
    endless += ",[]";
  EXPECT_TRUE(send(endless + "]}").has("error")) << "letters are made of texts";
  player.post("graphproxy.php", "", "", {{"subcode", "103"}, {"p", Base64::encode(login)}});
  player.post("exception.php", "", "", {{"type", "uncaught"}, {"eid", login}, {"data", "what was before"}});
  player.post("analytics.php", "", "",
              {{"ak", player.key},
               {"reports", R"([{"service": "a", "kind": "b", "content": {"id": ")" + login + R"("}}])"}});

  server.close();
  {
    Database file(server.playersFile());
    const auto read = [&](std::string_view kind) {
      auto rows = file.select("SELECT content FROM reports WHERE kind = ?", kind);
      std::vector<std::string> contents;
      while (rows.next())
        contents.push_back(rows.text(0));
      return contents;
    };
    const auto letters = read("letter");
    ASSERT_EQ(letters.size(), 1u) << "long ones give way to the newest";
    for (const char* part : {"Hello!\n", "player: 1\n", "userLevel: 7\n", "{\"moves\":1}", "?the end"})
      EXPECT_NE(letters[0].find(part), std::string::npos) << part;
    EXPECT_THAT(read("crash"), testing::ElementsAre(testing::EndsWith("player: 1\nwhat was before")));
    EXPECT_THAT(read("analytics"), testing::ElementsAre(R"({"id":"0123...|gst"})"));
  }
  std::ifstream stream(server.playersFile(), std::ios::binary);
  const std::string file{std::istreambuf_iterator<char>(stream), {}};
  EXPECT_EQ(file.find(player.key), file.npos);
  EXPECT_EQ(file.find("0123456789abcdef0123456789abcdef"), file.npos);
  server.start();
}

TEST_F(ServerTest, BrokenRequestsGetAnAnswerAndHarmNobody) {
  player.enter();
  const std::string key = "authKey=" + player.key;
  struct {
    std::string endpoint;
    std::string body;
    int status;
  } const cases[] = {
      {"lobby.php", "", 200},
      {"lobby.php", "%%%&&&==&=%zz&\xff\xfe", 200},
      {"lobby.php", key + "&action=drop_everything", 200},
      {"lobby.php", key + "&action=new_game&level=99999999999999999999", 200},
      {"lobby.php", key + "&action=end_game&level=-1&score=NaN", 200},
      {"lobby.php", key + "&action=decrease_booster&booster_id='; DROP TABLE players; --", 200},
      {"lobby.php", key + "&action=changeSoundLevel&level={", 200},
      {"lobby.php", key + "&action=get_4_best_scores&friends={\"a\":[[[[", 200},
      {"messageCenter.php", key + "&action=send_message&message=[1,2]&to=,,,", 200},
      {"setup.php", "act=getGameData&loadUserAuthData=true&eid=|gst", 200},
      {"setup.php", "act=getGameData&loadUserAuthData=true&eid=" + std::string(5000, 'x') + "|gst", 200},
      {"friends.php", "auth_key=" + player.key + "&ids=" + std::string(15 << 20, ','), 200},
      {"lobby.php", key + "&action=get_4_best_scores&friends=[" + std::string(15 << 20, '1') + "]", 200},
      {"lobby.php", std::string(15 << 20, '&'), 200},
      {"exception.php", "e=" + std::string(100000, 'x'), 200},
      {"exception.php", std::string(17 << 20, 'x'), 413},
      {"nothing.php", "", 404},
      {std::string(8000, 'x') + ".php", "", 404},
      {"../../etc/passwd", "", 404},
  };
  for (const auto& [endpoint, body, status] : cases) {
    const auto result = player.send(endpoint, body);
    const std::string what = endpoint.substr(0, 100) + " " + body.substr(0, 100);
    ASSERT_TRUE(result) << what;
    EXPECT_EQ(result->status, status) << what;
    EXPECT_EQ(player.lobby("auth")["account"]["Lives"].toInt(), 5) << what;
  }
}

TEST_F(ServerTest, WebPagesAreSentAway) {
  httplib::Client page("127.0.0.1", server.port());
  const std::string game = "/ravelo/test/mmr.php", port = ":" + std::to_string(server.port());
  const std::string host = "127.0.0.1" + port;
  for (const auto& name : {"127.0.0.1" + port, "localhost" + port, "[::1]" + port})
    EXPECT_EQ(page.Get(game, {{"Host", name}})->status, 200) << name;
  for (const auto& [path, headers] : std::initializer_list<std::pair<std::string, httplib::Headers>>{
           {"/ravelo/mmr.php", {}},
           {game, {{"Host", host}, {"Origin", "null"}}},
           {game, {{"Host", "localhost" + port}, {"Origin", "http://localhost:80"}}},
           {game, {{"Host", "localhost"}}},
           {game, {{"Host", "localhost" + port + ".a.page.example"}}},
           {game, {{"Host", "a.page.example" + port}}}}) {
    const auto refused = page.Get(path, headers);
    EXPECT_EQ(refused->status, 403);
    EXPECT_EQ(refused->get_header_value("Connection"), "close");
  }
}

TEST_F(ServerTest, SlowAndEndlessRequestsHoldNobodyUp) {
  std::vector<std::unique_ptr<Client>> clients;
  for (int i = 0; i < 100; ++i)
    clients.push_back(std::make_unique<Client>(server.port(), i % 2 ? "GET /ravelo" : ""));
  player.enter();
  EXPECT_TRUE(clients.back()->isOpen()) << "it waited until the others had gone";

  std::string headers = "GET / HTTP/1.1\r\n";
  for (int i = 0; i < 500000; ++i)
    headers += "X-" + std::to_string(i) + ": endless\r\n";
  EXPECT_FALSE(Client(server.port(), "").send(headers)) << "it read on";
}

TEST_F(ServerTest, TakesOverTheNameThatAnOlderOneHasLeft) {
  const std::string name(64, 'a');
  std::ofstream(server.playersFile().parent_path() / "server_id") << name;
  change("DELETE FROM server");
  for (int start = 0; start < 2; ++start) {
    EXPECT_EQ(player.enter()["gameConfig"]["SERVER_ID"].toText(), name);
    server.close();
    server.move();
    server.start();
  }
}

TEST_F(ServerTest, NobodyElseLooksIntoItsFolder) {
  using std::filesystem::perms;
  const auto folder = server.playersFile().parent_path();
  server.close();
  std::filesystem::permissions(folder, perms::owner_all | perms::group_all | perms::others_all);
  server.start();
  EXPECT_EQ(std::filesystem::status(folder).permissions(), perms::owner_all);
}

TEST_F(ServerTest, ACopyOfADamagedFileIsKept) {
  const auto damage = [this] {
    std::fstream file(server.playersFile());
    file.seekp(4096);
    file << std::string(10 * 4096, '?') << std::flush;
  };
  const auto loseATable = [this] { server.edit("DROP TABLE mail"); };
  const auto bringAnothers = [this] {
    std::filesystem::remove(server.playersFile());
    server.edit("CREATE TABLE songs (title TEXT)");
  };
  int putAside = 0;
  const struct {
    std::function<void()> spoil;
    int levelKept;
  } cases[] = {{damage, 1}, {loseATable, 2}, {bringAnothers, 1}};
  for (const auto& [spoil, levelKept] : cases) {
    player.enter();
    play("1", "1");
    server.close();
    spoil();
    server.start();
    const Value start = player.enter();
    EXPECT_EQ(start["userData"]["account"]["Level"].toInt(), levelKept);
    EXPECT_TRUE(start["gameConfig"]["MESSAGE_AT_START"].toFlag());
    const auto folder = std::filesystem::directory_iterator(server.playersFile().parent_path());
    EXPECT_EQ(
        std::ranges::count_if(folder,
                              [](const auto& entry) {
                                return entry.path().filename().string().starts_with("players.db.damaged-");
                              }),
        ++putAside);
  }
}

// A long game, and the ways in which its file gets damaged.
class DamageTest : public ServerTest {
 protected:
  static constexpr std::size_t PAGE = 4096;

  DamageTest() {
    player.enter();
    server.edit(R"(
      BEGIN;
      UPDATE players SET coins = 77, level = 30;
      DELETE FROM items;
      WITH RECURSIVE numbers(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < 29)
        INSERT INTO results (player, level, score, stars, complete) SELECT 1, n, 9000, 3, 1 FROM numbers;
      INSERT INTO items (player, code, amount) SELECT 1, 'b' || level, 5 FROM results;
      INSERT INTO reports (received, kind, title, content)
        SELECT 1, 'log', 'x', hex(zeroblob(2000)) FROM results LIMIT 9;
      COMMIT)");
    server.close();
    server.edit("PRAGMA wal_checkpoint(TRUNCATE)");
    std::ifstream stream(server.playersFile(), std::ios::binary);
    whole.assign(std::istreambuf_iterator<char>(stream), {});
  }

  std::string without(std::size_t page) const {
    return std::string(whole).replace(page * PAGE, PAGE, PAGE, '\0');
  }
  void write(const std::string& content) const {
    std::filesystem::remove_all(file.parent_path());
    std::filesystem::create_directory(file.parent_path());
    std::ofstream(file, std::ios::binary) << content;
  }
  static std::string ask(Database& database, const char* sql) {
    auto rows = database.select(sql);
    return rows.next() ? rows.text(0) : std::string();
  }
  static bool hasLevel(Database& database) { return ask(database, "SELECT level FROM players") == "30"; }

  std::string whole;
  const std::filesystem::path file = server.playersFile().parent_path() / "damaged/players.db";
};

// Each page of the file is lost in turn, or all from there on. What the player misses, he is told.
TEST_F(DamageTest, CostsWhatNobodyCanRead) {
  const std::size_t pages = whole.size() / PAGE;
  std::size_t kept = 0;
  const auto open = [&](const std::string& content, std::size_t page) {
    write(content);
    Database database = PlayersFile::open(file);
    EXPECT_TRUE(hasLevel(database)) << page;
    const bool isAllThere = ask(database, "SELECT coins FROM players") == "77" &&
                            ask(database, "SELECT sum(stars) FROM results") == "87" &&
                            ask(database, "SELECT sum(amount) FROM items") == "145";
    EXPECT_TRUE(isAllThere || !ask(database, "SELECT text FROM news").empty()) << page;
    kept += isAllThere;
  };
  for (std::size_t page = 0; page < pages; ++page)
    open(without(page), page);
  EXPECT_GE(kept, pages - 3) << "but for his row, his results and his boosters";
  kept = 0;
  for (std::size_t page = 2; page < pages; ++page)  // the first two are the file's head and the player
    open(whole.substr(0, page * PAGE + PAGE / 2), page);
  EXPECT_GE(kept, pages * 3 / 4);
}

TEST_F(DamageTest, AWrongNumberOfItsVersionHarmsNobody) {
  for (const char* number : {"\0\0\0\0", "\0\0\0\3", "\0\0\1\0", "\xff\xff\xff\xff"}) {
    write(std::string(whole).replace(60, 4, number, 4));
    Database database = PlayersFile::open(file);
    EXPECT_EQ(ask(database, "SELECT coins FROM players"), "77");
    EXPECT_EQ(ask(database, "SELECT text FROM news"), "");
  }
}

// At a file's size that it must not exceed, the system ends the repair, or tells it that the disk is full.
TEST_F(DamageTest, ARepairCanEndAtAnyMoment) {
  const auto repair = [this](std::size_t room, auto onFull) {
    const pid_t process = fork();
    if (process == 0) {
      const rlimit limit{room, room};
      setrlimit(RLIMIT_FSIZE, &limit);
      std::signal(SIGXFSZ, onFull);
      Database database = PlayersFile::open(file);
      _exit(!hasLevel(database));
    }
    int status = 0;
    waitpid(process, &status, 0);
    return status;
  };
  int killed = 0;
  for (std::size_t room = 0; room < 2 * whole.size(); room += whole.size() / 4) {
    write(without(0));
    EXPECT_EQ(repair(room, SIG_IGN), 0) << room;
    write(without(7));
    killed += WIFSIGNALED(repair(room, SIG_DFL));
    Database database = PlayersFile::open(file);
    EXPECT_TRUE(hasLevel(database)) << room;
    EXPECT_FALSE(database.isForgetful());
  }
  EXPECT_GT(killed, 2);
}

TEST_F(ServerTest, AKilledServerHasKeptAllThatItConfirmed) {
  constexpr int PLAYERS = 4;
  std::atomic<int> confirmed[PLAYERS] = {};
  std::vector<std::thread> games;
  for (int i = 0; i < PLAYERS; ++i) {
    games.emplace_back([this, i, &confirmed] {
      GameClient client(server, "device" + std::to_string(i));
      client.enter();
      for (int score = 1;; ++score) {
        client.lobby("new_game", {{"level", "1"}});
        const Value end =
            client.lobby("end_game", {{"level", "1"}, {"success", "1"}, {"score", std::to_string(score)}});
        if (!end["success"].isSuccess()) return;
        confirmed[i] = score;
      }
    });
  }
  while (confirmed[0] < 10)
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
  server.kill();
  for (auto& game : games)
    game.join();
  server.start();
  for (int i = 0; i < PLAYERS; ++i) {
    GameClient client(server, "device" + std::to_string(i));
    const int kept = client.enter()["userData"]["account"]["UserLevels"]["1"]["score"].toInt();
    EXPECT_THAT(kept, testing::AllOf(testing::Ge(confirmed[i].load()), testing::Le(confirmed[i] + 1)));
  }
}

TEST_F(ServerTest, ItEndsWithTheGame) {
  EXPECT_EQ(server.close(), 0);
}

}  // namespace
}  // namespace ravelo
