#include <gtest/gtest.h>

#include <array>
#include <ctime>
#include <map>
#include <random>
#include <string>

#include "GameClient.h"
#include "server/Database.h"
#include "server/Secrets.h"

namespace ravelo {
namespace {

struct NetworksTest : testing::Test {
  // The answer's key is the player's from now on, as in the game.
  static Value ask(GameClient& device, GameClient::Fields fields) {
    const Value answer = device.setup(fields);
    if (const Value& key = answer["userAuthData"]["authKey"]; !key.isNone()) device.key = key.toText();
    return answer;
  }
  static Value logIn(GameClient& device, const std::string& name, const std::string& proof) {
    return ask(device,
               {{"act", "changeNetwork"}, {"ak", device.key}, {"eid", name}, {"external_data", proof}});
  }
  static Value logIn(GameClient& device, const std::string& name) {
    return logIn(device, name, ServerProgram::proofOf(name));
  }
  static Value keep(GameClient& device, const std::string& name, std::string_view balance) {
    return ask(device,
               {{"act", "setActiveBalance"}, {"ak", device.key}, {"eid", name}, {"activeBalance", balance}});
  }
  static Value logOut(GameClient& device) { return ask(device, {{"act", "disconnect"}, {"ak", device.key}}); }
  static Value start(GameClient& device, const std::string& name) {
    return ask(device, {{"act", "getGameData"}, {"eid", name}, {"loadUserAuthData", "true"}});
  }
  static int level(GameClient& device) { return device.lobby("auth")["account"]["Level"].toInt(); }
  void reach(int level) { server.edit("UPDATE players SET level = " + std::to_string(level)); }

  ServerProgram server;
  GameClient phone{server, "phone"}, tablet{server, "tablet"}, stranger{server, "stranger"};
};

TEST_F(NetworksTest, OnlyTheNetworkSaysWhoLogsIn) {
  phone.enter();
  stranger.enter();
  ASSERT_TRUE(logIn(phone, "7|fb")["success"].isSuccess());
  const auto sound = ServerProgram::proofOf("7|fb");
  const std::string proofs[] = {"",
                                "7|fb",
                                "7|fb.9999999999.",
                                "7|fb.9999999999" + sound.substr(sound.rfind('.')),
                                ServerProgram::proofOf("8|fb"),
                                ServerProgram::proofOf("7|fb", "guessed"),
                                ServerProgram::proofOf("7|fb", ""),
                                ServerProgram::proofOf("7|fb", ServerProgram::NETWORK_KEY, -60),
                                "7|fb." + Secrets::sign(ServerProgram::NETWORK_KEY, "7|fb")};
  for (const auto& proof : proofs) {
    const Value answer = logIn(stranger, "7|fb", proof);
    EXPECT_FALSE(answer["success"].isSuccess()) << proof;
    EXPECT_TRUE(answer["userAuthData"].isNone() && answer["userData"].isNone()) << proof;
  }
  const Value old = ask(stranger, {{"act", "changeNetwork"},
                                   {"ak", stranger.key},
                                   {"eid", "7|fb"},
                                   {"external_data", proofs[7]},
                                   {"queued", "true"},
                                   {"time", "1"}});
  EXPECT_FALSE(old["success"].isSuccess()) << "nobody turns the clock back";
  EXPECT_TRUE(start(stranger, "7|fb")["userAuthData"].isNone()) << "the bare name opens nothing";
  EXPECT_FALSE(keep(stranger, "7|fb", "social")["success"].isSuccess());
  EXPECT_EQ(start(phone, "7|fb")["userAuthData"]["connected"].toText(), "1") << "the phone stays logged in";
}

TEST_F(NetworksTest, AGameGoesAlongAndComesToTheNextDevice) {
  phone.enter();
  reach(7);
  EXPECT_EQ(logIn(phone, "7|fb")["choose_balance"]["guest"]["level"].toInt(), 7) << "is that his?";
  const Value first = keep(phone, "7|fb", "guest");
  EXPECT_EQ(first["userAuthData"]["idExternal"].toText(), "7|fb");
  EXPECT_EQ(first["userData"]["account"]["Level"].toInt(), 7);

  tablet.enter();  // nothing was played there yet
  EXPECT_TRUE(logIn(tablet, "7|fb")["choose_balance"].isNone());
  EXPECT_EQ(level(tablet), 7);

  EXPECT_EQ(logOut(phone)["userAuthData"]["network"].toText(), "gst");
  EXPECT_TRUE(start(phone, "7|fb")["userAuthData"].isNone()) << "he has left";
  EXPECT_EQ(level(phone), 7) << "and plays on without a login";
  EXPECT_TRUE(logIn(phone, "7|fb")["choose_balance"].isNone());
}

// The list of names was lost with a part of the players' file.
TEST_F(NetworksTest, WhoeverLogsInFindsHisGameWithoutTheList) {
  phone.enter();
  logIn(phone, "7|fb");
  reach(7);
  server.edit("DELETE FROM logins; DELETE FROM networks");
  tablet.enter();
  EXPECT_TRUE(logIn(tablet, "7|fb")["success"].isSuccess());
  EXPECT_EQ(level(tablet), 7);
}

// Brother and sister share a phone. She plays as a guest, and he tries his login.
TEST_F(NetworksTest, WhoeverLogsInTheGuestKeepsHisGame) {
  const auto account = [this] { return Value(phone.lobby("auth")["account"]); };
  phone.enter();
  server.edit("UPDATE players SET level = 2, coins = 300");
  for (int times = 0; times < 2; ++times) {
    EXPECT_EQ(logIn(phone, "9|fb")["choose_balance"]["guest"]["coins"].toInt(), 300) << "is that his?";
    keep(phone, "9|fb", "social");
    EXPECT_EQ(account()["Money"].toInt(), 30);
    logOut(phone);
    EXPECT_EQ(account()["Money"].toInt(), 300);
  }

  logIn(phone, "7|fb");
  keep(phone, "7|fb", "guest");
  EXPECT_EQ(account()["Money"].toInt(), 300) << "her game comes along";
  logOut(phone);
  EXPECT_EQ(account()["Money"].toInt(), 300) << "and is there without a login, too";
  EXPECT_EQ(logIn(phone, "9|fb")["userData"]["account"]["Money"].toInt(), 30) << "it is known whose it is";
  EXPECT_EQ(logIn(phone, "7|fb")["userData"]["account"]["Money"].toInt(), 300);
}

// He has paid in cash, and the money comes when he plays his account.
TEST_F(NetworksTest, AGuestsOrderFollowsHimThroughHisLogin) {
  const auto payer = [this] {
    return ask(phone, {{"act", "loadUserAuthData"}, {"eid", "phone|gst"}})["idExternal"].toText();
  };
  phone.enter();
  logIn(phone, "7|fb");
  logIn(phone, "7|fb");  // the first answer was lost
  EXPECT_EQ(payer(), "7|fb");

  tablet.enter();
  logIn(tablet, "8|fb");
  EXPECT_TRUE(logIn(phone, "8|fb")["choose_balance"].isNone());
  EXPECT_EQ(payer(), "phone|gst") << "that may be anybody";
  reach(5);
  for (const std::string kept : {"social", "guest"}) {
    EXPECT_FALSE(logIn(phone, "8|fb")["choose_balance"].isNone());
    EXPECT_EQ(payer(), "phone|gst");
    keep(phone, "8|fb", kept);
    EXPECT_EQ(payer(), kept == "guest" ? "8|fb" : "phone|gst");
  }
  EXPECT_EQ(start(phone, "phone|gst")["userAuthData"]["idExternal"].toText(), "phone|gst");
}

TEST_F(NetworksTest, OfTwoGamesThePlayerKeepsOne) {
  for (const std::string kept : {"social", "guest"}) {
    const std::string name = kept + "|fb";
    GameClient here(server, "here " + kept), there(server, "there " + kept);
    there.enter();
    logIn(there, name);
    reach(30);
    here.enter();
    server.edit("UPDATE players SET level = 12 WHERE level = 1");
    const Value question = logIn(here, name)["choose_balance"];
    EXPECT_EQ(question["social"]["level"].toInt(), 30);
    EXPECT_EQ(question["guest"]["level"].toInt(), 12);
    EXPECT_TRUE(start(here, name)["userAuthData"].isNone()) << "it isn't settled yet";
    EXPECT_EQ(level(here), 12);

    for (int times = 0; times < 2; ++times) {  // the first answer was lost
      ASSERT_TRUE(keep(here, name, kept)["success"].isSuccess());
      EXPECT_EQ(level(here), kept == "social" ? 30 : 12);
    }
    start(there, name);
    EXPECT_EQ(level(there), level(here)) << "one player, one game";
    logOut(here);
    EXPECT_EQ(level(here), 12) << "the device's own";
  }
}

// Three people share two devices. They only win and are given something, so nobody ever has less than before.
TEST_F(NetworksTest, LoggingInAndOutCreatesAndLosesNothing) {
  Database file(server.playersFile());
  const auto all = [&file] {
    auto rows = file.select(
        "SELECT sum(coins - 30 + 1000 * (level - 1)) + (SELECT ifnull(sum(amount), 0) FROM items)"
        " FROM players");
    return rows.next() ? rows.integer(0) : 0;
  };
  const auto wealth = [](GameClient& device) {
    const Value account = device.lobby("auth")["account"];
    return account["Money"].toInt() + 1000 * account["Level"].toInt();
  };
  std::map<std::string, int> had;
  std::minstd_rand random(1);
  phone.enter();
  tablet.enter();
  for (int times = 0; times < 60; ++times) {
    const bool isPhone = random() % 2 == 0;
    GameClient& device = isPhone ? phone : tablet;
    const std::string guest = isPhone ? "phone|gst" : "tablet|gst";
    const std::string name = std::array<std::string, 4>{guest, "7|fb", "8|fb", "9|fb"}[random() % 4];
    const auto before = all();
    if (name == guest) {
      logOut(device);
    } else if (logIn(device, name).has("choose_balance")) {
      const bool isHis = random() % 4 == 0;
      if (isHis) had[name] = had[guest];
      keep(device, name, isHis ? "guest" : "social");
    }
    ASSERT_EQ(all(), before) << times << " " << name;
    ASSERT_GE(wealth(device), had[name]) << times << " " << name;

    if (random() % 4 == 0) device.post("billing_debug.php", "ak", "", {{"product_id", "8"}});
    if (random() % 4 == 0)
      for (const char* action : {"new_game", "end_game"})
        device.lobby(action,
                     {{"level", device.lobby("auth")["account"]["Level"].toText()}, {"success", "1"}});
    had[name] = wealth(device);
    if (random() % 20 != 0) continue;
    server.kill();
    server.start();
  }
}

// A guest has played without a connection, and logs in before the server has heard of it.
TEST_F(NetworksTest, WhatAGuestHasPlayedStaysHis) {
  tablet.enter();
  logIn(tablet, "7|fb");
  reach(3);
  phone.enter();
  logIn(phone, "7|fb");
  ASSERT_EQ(level(phone), 3);
  for (const auto* action : {"new_game", "end_game"}) {
    const Value answer = phone.lobby(action, {{"level", "1"},
                                              {"success", "1"},
                                              {"action", action},
                                              {"eid", "phone|gst"},
                                              {"queued", "true"},
                                              {"time", std::to_string(std::time(nullptr))}});
    EXPECT_TRUE(answer["success"].isSuccess()) << action;
  }
  EXPECT_EQ(phone.lobby("auth")["account"]["UserLevels"].size(), 0U);
  logOut(phone);
  EXPECT_EQ(level(phone), 2);

  // Names prove nothing here, either. What nobody known has played counts for whoever tells it.
  logIn(tablet, "8|fb");  // begins a new game, since the device's own belongs to 7
  for (const auto* name : {"8|fb", "nobody|gst"}) {
    stranger.enter();
    const Value answer = stranger.lobby("new_game", {{"level", "1"}, {"eid", name}, {"queued", "true"}});
    EXPECT_TRUE(answer["success"].isSuccess());
  }
  EXPECT_EQ(tablet.lobby("auth")["account"]["UserLevels"].size(), 0U);
  EXPECT_EQ(stranger.lobby("auth")["account"]["UserLevels"]["1"]["repeat"].toInt(), 2);
}

TEST_F(NetworksTest, FriendsKnowEachOtherByTheirNetwork) {
  phone.enter();
  tablet.enter();
  logIn(phone, "7|fb");
  logIn(tablet, "8|fb");
  reach(9);
  EXPECT_EQ(phone.lobby("get_friends_levels_for_map", {{"friends", R"(["8|fb"])"}})["levels"]["9"].toText(),
            "8|fb");
  const char* gift = R"({"code": "gift", "actions": {"amount": 1, "currency": "life"}})";
  phone.post("messageCenter.php", "authKey", "send_message", {{"to", "8|fb"}, {"message", gift}});
  const Value inbox = tablet.post("messageCenter.php", "authKey", "get_messages");
  std::string senders;
  for (const auto& [id, letter] : inbox.entries())
    senders += letter["from"].toText() + ' ';
  EXPECT_NE(senders.find("7|fb"), senders.npos) << senders;
}

}  // namespace
}  // namespace ravelo
