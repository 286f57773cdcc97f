#include <chrono>
#include <string>
#include <thread>
#include <vector>

#include "base/Json.h"
#include "engine/TestRun.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/locale/Locale.h"
#include "engine/server/Application.h"
#include "engine/server/PopupsProcessor.h"
#include "engine/settings/Settings.h"
#include "engine/setup/GameData.h"
#include "engine/setup/Urls.h"
#include "engine/start/Message.h"
#include "platform/input/Keyboard.h"

namespace ravelo {

namespace {

struct ApplicationTest : TestRun {
  ApplicationTest() {
    GameData::init();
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
                      "5: Your gift is here: Unlimited lives: 2 h",
                      "7: This gift has expired. Look out for the next one!",
                      "4,9: Friends who followed your invitation: 3. Your reward: 15 coins!",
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
  for (int turn = 0; turn < 5000 && answer.isMissing(); ++turn) {
    turns(1);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  EXPECT_TRUE(answer.has("success"));
  EXPECT_FALSE(answer["success"].isSuccess());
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
  const auto pressEnter = [this] {
    device->keyboard().press({.keyCode = Key::ENTER});
    device->keyboard().release({.keyCode = Key::ENTER});
  };
  Message::showConnectionProblem(answer);  // the game layer does not run yet
  pressEnter();
  EXPECT_EQ(answers.size(), 1U);
  Framework::initialize();
  turns(3);
  Message::showConnectionProblem(answer);
  EXPECT_EQ(dialogs, std::vector<std::string>{"No connection/Try again"});
  canShow = false;
  Message::showConnectionProblem(answer);
  EXPECT_EQ(answers.size(), 2U);
  pressEnter();
  EXPECT_EQ(answers.size(), 3U);
}

}  // namespace

}  // namespace ravelo
