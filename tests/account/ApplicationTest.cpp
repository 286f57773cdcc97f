#include <algorithm>
#include <atomic>
#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "account/facade/ApplicationListeners.h"
#include "account/facade/RodarAdadodUvidere.h"
#include "account/player/FwUser.h"
#include "account/player/Login.h"
#include "account/server/Application.h"
#include "account/server/PopupsProcessor.h"
#include "account/server/WaitingCalls.h"
#include "base/Json.h"
#include "engine/ServerRun.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/locale/Locale.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/setup/GameData.h"
#include "engine/setup/Urls.h"
#include "engine/start/Message.h"
#include "engine/storage/DeviceSettingsManager.h"
#include "engine/transport/Http.h"

namespace ravelo {

namespace {

struct ApplicationTest : TestRun {
  ApplicationTest() {
    GameData::init();
    const auto texts = Json::parse(R"({
      "COINS": "coin|coins|coins",
      "WHEEL_REWARD_UNLIMLIVES": "{0} hours of lives",
      "NOTIFICATIONS_LINK_BONUS_SUCCESS": "Here is {0}",
      "NOTIFICATIONS_LINK_BONUS_OUTDATED": "Too late",
      "NOTIFICATIONS_FRIENDS_INVITE_BONUS": "{0} friends bring {1}"})");
    for (const auto& [token, text] : texts.entries())
      Settings::GAME_TOKENS().set(token, Value::map({{"en", text}}));
    Locale::init();
  }
  Application& application = CommonVariables::MainApp();
};

TEST_F(ApplicationTest, ServerNotificationsBecomeNews) {
  application.updateUserFW(Json::parse(R"({"userNotifications": [
      {"code": 21, "id": 4, "params": "10|1"},
      {"code": 50, "id": 5, "params": "0|0|2|unlimited_lives"},
      {"code": 50, "id": 6, "params": "0|0|3|pack"},
      {"code": 50, "id": 7, "params": "1|0|3|coins"},
      {"code": 50, "id": 8},
      {"code": 21, "id": 9, "params": "5|2"},
      {"code": 33, "id": 10, "params": "1"}]})"));
  std::vector<std::string> news;
  const Value& list = PopupsProcessor::dataForPopups()["userNotifications"];
  for (const auto& entry : list.items())
    news.push_back(entry["ids"].toText() + ": " + entry["message"].toText());
  EXPECT_EQ(news, (std::vector<std::string>{
                      "5: Here is 2 hours of lives",
                      "7: Too late",
                      "4,9: 3 friends bring 15\u00a0coins",
                  }));
}

TEST_F(ApplicationTest, LivesNeedPositiveSettings) {
  for (const Value& value : {Value("7"), Value(0), Value("many"), Value(nullptr), Value(-2)}) {
    Settings::setSetting("MAX_LIVES_COUNT", value);
    application.createUser();
    EXPECT_EQ(application.MAX_LIVES_COUNT, 7);
  }
}

// Whoever asks hears something, so that no screen waits for ever.
TEST_F(ApplicationTest, WhatCantBeSentIsRefused) {
  Settings::setSetting("PROTO", "gopher://");
  Urls::setUrls();
  Value answer;
  application.callLobby("end_game", {}, [&](const Value& heard) { answer = heard; });
  ASSERT_TRUE(happens([&] { return !answer.isMissing(); }));
  EXPECT_TRUE(Http::isRefusal(answer));
}

void playOn(const std::string& server) {
  Settings::setSetting("PROTO", "");
  Settings::setSetting("HTTP_SERVER", server);
  Settings::setSetting("HTTP_SERVER_PATH", "");
  Urls::setUrls();
  GameData::init();
}

// Other servers say less. Whoever asked again would begin a level twice.
TEST_F(ServerRun, AnAnswerIsOneWhateverItNames) {
  playOn(address);
  Locale::init();
  DeviceSettingsManager::init();
  Framework::initialize();
  auto& application = CommonVariables::MainApp();
  for (const auto* answer : {R"({"result": "ok"})", "{}", "[]", "true", "null"}) {
    const auto before = allAsked().size();
    answerWith(pack(answer));
    bool isAnswered = false;
    application.callLobby("new_game", {},
                          [&](const Value& heard) { isAnswered = application.accept(heard); });
    EXPECT_TRUE(happens([&] { return isAnswered; })) << answer;
    ASSERT_EQ(allAsked().size(), before + 1) << answer;
    EXPECT_EQ(allAsked().back().body.find("queued"), std::string::npos) << "it has not waited";
  }

  std::vector<std::string> told;
  Message::setDialogs([&](const Message::Content& content, const auto&, const auto&) {
    told.push_back(content.message);
    return true;
  });
  turns(3);
  for (const auto* answer : {"false", "null", R"({"success": "0"})"}) {
    told.clear();
    answerWith(pack(answer));
    application.updateUserData();
    EXPECT_TRUE(happens([&] { return !told.empty(); })) << answer;
    EXPECT_EQ(told, std::vector{Locale::T("SERVER_ERROR_MESSAGE")});
  }
}

// The first level begins while the game still waits for an account.
TEST_F(ServerRun, AnOlderAccountGivesNoLifeBack) {
  playOn(address);
  Settings::MOBILE() = true;
  answerWith([](const httplib::Request& request, httplib::Response& response) {
    const bool isAccount = request.body.find("action=auth") != request.body.npos;
    response.set_content(pack(isAccount ? R"({"account": {"Lives": 5}})" : R"({"result": "ok"})"),
                         "application/octet-stream");
  });
  auto& application = CommonVariables::MainApp();
  application.updateUserData();
  RodarAdadodUvidere::instance().newGame(1);
  ASSERT_TRUE(happens([] { return !Http::waitingSyncRequests(); }));
  EXPECT_EQ(Framework::user().Life(), 4);
  application.updateUserData();
  ASSERT_TRUE(happens([] { return !Http::waitingSyncRequests(); }));
  EXPECT_EQ(Framework::user().Life(), 5) << "of a newer one";
}

// A slow server takes seconds for each question, and a purchase waits for all that were asked before.
TEST_F(ServerRun, WhoeverComesBackFourTimesWaitsForOneQuestion) {
  playOn(address);
  answerWith(pack(R"({"success": true})"));
  ApplicationListeners::addListeners();
  for (int visit = 0; visit < 4; ++visit) {
    device->setActive(false);
    device->setActive(true);
  }
  CommonVariables::MainApp().callLobby("buy_product_by_coins");
  ASSERT_TRUE(happens([] { return !Http::waitingSyncRequests(); }));
  EXPECT_EQ(allAsked().size(), 2U);
}

// The server stumbles over one report for ever. What stands behind it gets through, and nothing is given up
// while the server answers nobody.
TEST_F(ServerRun, OneReportHoldsUpNoOthers) {
  Settings::setSetting("PROTO", "");
  Settings::setSetting("HTTP_SERVER", address);
  Settings::setSetting("HTTP_SERVER_PATH", "");
  Urls::setUrls();
  DeviceSettingsManager::init();
  Login::confirm(Value::map({{"idExternal", "simulator|gst"}, {"authKey", "key"}}));
  Settings::OFFLINE_BEHAVIOUR() = true;

  std::atomic<bool> isIll = true;
  answerWith([&](const httplib::Request& request, httplib::Response& response) {
    if (isIll || request.body.find("level=1&") != request.body.npos)
      response.status = 500;
    else
      response.set_content(pack(R"({"success": true, "account": {}})"), "application/octet-stream");
  });
  const auto count = [this](std::string_view text) {
    return std::ranges::count_if(allAsked(),
                                 [&](const Asked& one) { return one.body.find(text) != one.body.npos; });
  };
  for (const int level : {1, 2})
    WaitingCalls::keep(Value::map({{"action", "end_game"}, {"level", level}}));
  bool isTelling = false;
  const auto tellUntil = [&](const std::function<bool()>& isSo) {
    return happens([&] {
      if (!std::exchange(isTelling, true)) WaitingCalls::tell([&] { isTelling = false; });
      return isSo();
    });
  };
  ASSERT_TRUE(tellUntil([&] { return count("action=auth") == 2; }));
  EXPECT_EQ(count("level=2&"), 0);
  isIll = false;
  EXPECT_TRUE(tellUntil([&] { return count("level=2&") == 1; }));
  EXPECT_TRUE(tellUntil(WaitingCalls::isEmpty));

  bool isFirstTold = false, isAllTold = false;
  WaitingCalls::keep(Value::map({{"action", "end_game"}, {"level", 3}}));
  WaitingCalls::tell([&] { isFirstTold = true; });
  WaitingCalls::keep(Value::map({{"action", "end_game"}, {"level", 4}}));  // while that is told
  WaitingCalls::tell([&] { isAllTold = isFirstTold && WaitingCalls::isEmpty(); });
  EXPECT_TRUE(happens([&] { return isAllTold; }));
}

TEST_F(ApplicationTest, MessagesTakeTokensAndFinishedTexts) {
  Settings::setSetting("MODE", "DEVELOP");
  std::vector<std::string> texts;
  Message::setDialogs([&](const Message::Content& content, const auto&, const auto&) {
    texts = {content.message, content.title, content.okButtonText};
    return true;
  });
  Framework::initialize();
  turns(3);
  const auto log = Debug::getAllLog();
  Message::showMessage("server_error_message", "Level 5", "");
  EXPECT_EQ(texts, (std::vector<std::string>{Locale::T("SERVER_ERROR_MESSAGE"), "Level 5", ""}));
  EXPECT_EQ(Debug::getAllLog(), log) << "nothing is amiss";
}

// Dialogs of the game, that can be there or not.
TEST_F(ApplicationTest, MessagesGoToTheGamesDialogsOnceTheyCanShowThem) {
  std::vector<std::string> dialogs, answers;
  bool canShow = true;
  Message::setDialogs([&](const Message::Content& content, const auto& onOk, const auto&) {
    if (canShow) dialogs.push_back(content.title + "/" + content.okButtonText);
    if (canShow) onOk();
    return canShow;
  });
  const auto answer = [&] { answers.emplace_back("answer"); };
  Message::showConnectionProblem(answer);  // the game layer does not run yet
  press();
  EXPECT_EQ(answers.size(), 1U);
  Framework::initialize();
  turns(3);
  Message::showConnectionProblem(answer);
  EXPECT_EQ(dialogs, std::vector<std::string>{Locale::T("DONT_CONNECT_TO_FACEBOOK_TITLE") + "/" +
                                              Locale::T("BUTTON_TRY_AGAIN")});
  canShow = false;
  Message::showConnectionProblem(answer);
  EXPECT_EQ(answers.size(), 2U);
  press();
  EXPECT_EQ(answers.size(), 3U);
}

}  // namespace

}  // namespace ravelo
