#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "account/player/KnownServer.h"
#include "account/player/Login.h"
#include "account/server/SetupLoader.h"
#include "base/Base64.h"
#include "engine/ServerRun.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/setup/GameData.h"
#include "engine/setup/Urls.h"
#include "engine/storage/DeviceSettingsManager.h"
#include "engine/transport/Exception.h"

namespace ravelo {

namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

struct SetupTest : ServerRun {
  SetupTest() {
    GameData::init();
    Settings::setSetting("SERVER_FOR_INITIAL_DATA", address);
    Settings::USER_AUTH_DATA() = Value::map({{"idExternal", "device|gst"}, {"authKey", "secret"}});
    for (const auto event : {Settings::EVENT_SETTINGS_LOADED, Settings::EVENT_SETTINGS_LOAD_ERROR,
                             Settings::EVENT_SETTINGS_DATA_LOAD_ERROR_FATAL, Settings::EVENT_USER_DATA_LOADED,
                             Settings::EVENT_USER_AUTH_DATA_LOADED})
      Framework::addEventListener(event, listener([this](const Event& heard) {
                                    events.emplace_back(heard.type.substr(heard.type.find("EVENT_") + 6));
                                  }));
  }

  std::vector<std::string> events;
};

TEST_F(SetupTest, WhatTheServerSendsReplacesWhatCameWithTheGame) {
  const auto worlds = Settings::GAME_DATA()["worlds"];
  ASSERT_GT(Settings::GAME_DATA()["levels"].size(), 10U);
  ASSERT_GT(Settings::GAME_TOKENS().size(), 10U);
  const auto tokens = Settings::GAME_TOKENS();

  answerWith(pack(R"({"gameConfig": {"max_lives_count": 7}, "gameData": {"levels": {"1": {}}, "items": null},
      "gameTokens": [], "userData": {"account": {"Level": 3}},
      "userAuthData": {"authKey": "new", "idExternal": "device|gst"}})"));
  SetupLoader::loadSettings(true, true);
  ASSERT_TRUE(happens([&] { return events.size() == 3; }));
  EXPECT_THAT(events, ElementsAre("SETTINGS_LOADED", "USER_DATA_LOADED", "USER_AUTH_DATA_LOADED"));
  EXPECT_EQ(Settings::getSetting("MAX_LIVES_COUNT"), Value(7));
  EXPECT_EQ(Settings::GAME_DATA()["levels"].size(), 1U);
  EXPECT_TRUE(Settings::GAME_DATA()["worlds"].isSame(worlds));
  EXPECT_TRUE(Settings::GAME_DATA().has("items"));
  EXPECT_TRUE(Settings::GAME_TOKENS().isSame(tokens));
  EXPECT_EQ(Settings::USER_DATA()["account"]["Level"], Value(3));
  EXPECT_EQ(Settings::USER_AUTH_DATA()["authKey"].text(), "new");

  // A second call leaves alone what came.
  GameData::init();
  EXPECT_EQ(Settings::GAME_DATA()["levels"].size(), 1U);
}

TEST_F(SetupTest, ALinkSetsThreeSettingsAtMost) {
  answerWith(pack(R"({"userData": {"account": []}})"));
  const auto link = Base64::encode(R"({"maudau": "1", "ads": "2", "run_level": "3", "ADMIN": "4"})");
  Settings::FLASHVARS() = Value::map({{"additional_data", link}});
  SetupLoader::loadSettings(true);
  ASSERT_TRUE(happens([&] { return events.size() == 2; }));
  EXPECT_EQ(Settings::getSetting("MAUDAU").text(), "1");
  EXPECT_EQ(Settings::getSetting("ADS").text(), "2");
  EXPECT_EQ(Settings::getSetting("RUN_LEVEL").text(), "3");
  EXPECT_EQ(Settings::ADMIN(), 0);
  EXPECT_THAT(allAsked()[0].body, AllOf(HasSubstr("act=getGameData&"), HasSubstr("gdv=gdv005&tv=tv017&"),
                                        HasSubstr("&eid=device%7Cgst&"), HasSubstr("&ak=secret&"),
                                        HasSubstr("&additional_data=")));
}

TEST_F(SetupTest, AnAnswerWithoutWhatWasAskedForIsNone) {
  for (const auto* answer : {"{}", "[]", R"({"userData": null})", R"({"userData": {}})", "7"}) {
    answerWith(pack(answer));
    SetupLoader::loadSettings(true);
    ASSERT_TRUE(boxOpens()) << answer;
    EXPECT_THAT(events, ElementsAre());
    answerWith(pack(R"({"userData": {"account": {}}})"));
    press();
    ASSERT_TRUE(happens([&] { return events.size() == 2; })) << answer;
    events.clear();
  }
}

TEST_F(SetupTest, EachServerKnowsThePlayerByANameOfItsOwn) {
  DeviceSettingsManager::init();
  const auto nameAt = [](const std::string& setupServer) {
    Settings::setSetting("SERVER_FOR_INITIAL_DATA", setupServer);
    KnownServer::open();
    return Login::name();
  };
  const auto logIn = [](const char* name) {
    KnownServer::meet({});
    Login::confirm(Value::map({{"idExternal", name}}));
  };
  EXPECT_EQ(nameAt(address), "simulator|gst");
  logIn("mine|gst");
  EXPECT_EQ(nameAt("https://play.example"), "simulator|gst");
  logIn("theirs|gst");
  EXPECT_EQ(nameAt("http://localhost:1/ravelo/"), "simulator|gst") << "another one on the same machine";
  EXPECT_EQ(nameAt("https://play.example/"), "theirs|gst");
  EXPECT_EQ(nameAt(address), "mine|gst");

  // An older game may have shown this server the name from another one.
  answerWith([](const httplib::Request& request, httplib::Response& response) {
    const bool isKnown = request.get_param_value("eid") == "simulator|gst";
    response.set_content(
        pack(isKnown ? R"({"userAuthData": {"authKey": "new", "idExternal": "simulator|gst"}})"
                     : R"({"success": false})"),
        "application/octet-stream");
  });
  Settings::setSetting("SERVER_FOR_INITIAL_DATA", address);
  Settings::USER_AUTH_DATA() = Value::map({{"idExternal", "theirs|gst"}});
  SetupLoader::loadSettings(false, true);
  ASSERT_TRUE(happens([&] { return events.size() == 2; }));
  EXPECT_EQ(events.back(), "USER_AUTH_DATA_LOADED");
}

TEST_F(SetupTest, OnlyThePlayersOwnServerIsTakenForIt) {
  DeviceSettingsManager::init();
  const auto folderAt = [](const char* place) {
    Settings::setSetting("SERVER_FOR_INITIAL_DATA", place);
    KnownServer::open();
    return DeviceSettingsManager::documents().path();
  };
  const auto own = Value::map({{"SERVER_ID", "own"}});
  folderAt("http://127.0.0.1:1/");
  KnownServer::meet(own);
  DeviceSettingsManager::saveGameConfig(own);
  const auto mine = folderAt("http://127.0.0.1:2/");
  EXPECT_FALSE(KnownServer::isAnother(own)) << "whatever its address";

  const char* stranger = "http://localhost:3/";
  EXPECT_EQ(folderAt(stranger), mine) << "until it has answered";
  EXPECT_TRUE(KnownServer::isAnother({}));
  KnownServer::meet({});
  EXPECT_NE(DeviceSettingsManager::documents().path(), mine);
  EXPECT_NE(folderAt(stranger), mine);
  EXPECT_EQ(folderAt("http://127.0.0.1:4/"), mine);

  DeviceSettingsManager::clearAllSettings();
  EXPECT_EQ(folderAt("http://127.0.0.1:5/"), mine) << "it has left its folder";
}

TEST_F(SetupTest, ItGivesUpAfterFiveFailuresInARow) {
  Settings::setSetting("SERVER_FOR_INITIAL_DATA", "gopher://nowhere/");
  SetupLoader::loadSettings(false, true);
  ASSERT_TRUE(happens([&] { return events.size() == 6; }));
  EXPECT_EQ(events.back(), "SETTINGS_DATA_LOAD_ERROR_FATAL");
  turns(100);
  EXPECT_EQ(events.size(), 6U);

  answerWith(pack(R"({"userAuthData": {"authKey": "new", "idExternal": "device|gst"}})"));
  Settings::setSetting("SERVER_FOR_INITIAL_DATA", address);
  SetupLoader::loadSettings(false, true);
  ASSERT_TRUE(happens([&] { return events.back() == "USER_AUTH_DATA_LOADED"; }));
}

TEST_F(SetupTest, AddressesAreMadeWhenTheConfigurationComes) {
  EXPECT_EQ(Urls::SETUP_URL(), address + "setup.php");
  Settings::addConfiguration(Value::map({{"PROTO", "https://"},
                                         {"HTTP_SERVER", "play.example"},
                                         {"HTTP_SERVER_PATH", "/ravelo/"},
                                         {"TECH_SUPPORT_URL", "https://help.example/zendesk.php"}}));
  Urls::setUrls();
  Settings::setSetting("HTTP_SERVER", "other.example");
  EXPECT_EQ(Urls::LOBBY_URL(), "https://play.example/ravelo/lobby.php");
  EXPECT_EQ(Urls::TECH_SUPPORT_URL(), "https://help.example/zendesk.php");
  Urls::setUrls();
  EXPECT_EQ(Urls::LOBBY_URL(), "https://other.example/ravelo/lobby.php");
}

TEST_F(SetupTest, OneErrorReportGoesOutOnceTheServerIsKnown) {
  Debug::log("before");
  Exception("", "It went wrong", "authKey: secret1");
  Exception("fonts", "It went worse");
  turns(5);
  EXPECT_TRUE(allAsked().empty());

  answerWith(pack("{}"));  // a server need not send a configuration
  Settings::setSetting("PROTO", "");
  Settings::setSetting("HTTP_SERVER", address);
  Settings::setSetting("HTTP_SERVER_PATH", "");
  SetupLoader::loadSettings(false, false);
  ASSERT_TRUE(happens([&] { return allAsked().size() == 2; }));
  Exception("fonts", "It went worse still");
  turns(5);
  ASSERT_EQ(allAsked().size(), 2U);
  const auto report = allAsked()[1];
  EXPECT_THAT(report.address, HasSubstr("/exception.php?"));
  EXPECT_THAT(report.body, AllOf(HasSubstr("type=unknown&definition=It%20went%20wrong&"), HasSubstr("before"),
                                 HasSubstr("&eid=0&"), Not(HasSubstr("secret")), Not(HasSubstr("MANUALLY"))));
  EXPECT_THAT(Debug::getAllLog(), AllOf(HasSubstr("MANUALLY GENERATED EXCEPTION"), Not(HasSubstr("worse")),
                                        Not(HasSubstr("secret"))));
}

}  // namespace

}  // namespace ravelo
