#include <gtest/gtest.h>

#include <filesystem>
#include <string>

#include "HeadlessGame.h"
#include "account/player/FwUser.h"
#include "engine/core/Framework.h"
#include "platform/device/TestFolder.h"
#include "platform/input/Keyboard.h"
#include "server/GameClient.h"

namespace ravelo {

namespace {

// The player's own server and one of his devices, of which one has lost what it knew.
class HomeTest : public testing::Test {
 protected:
  HomeTest() {
    server.close();
    server.setAtHome();
    server.start();
  }

  static constexpr int SECONDS_TO_SAVE = 6;  // the device's record

  // What the game asks before it begins, answered with a key; "" if it begins at once.
  std::string start(const TestFolder& device, int answer = Key::ENTER) {
    HeadlessGame game(device.path, server.address());
    std::string question;
    EXPECT_TRUE(game.happens([&] {
      if (const auto asked = HeadlessGame::openQuestion(); !asked.empty()) {
        question = asked;
        game.pressButton(answer);
      }
      return Framework::applicationIsReady();
    }));
    level = Framework::user().Level();
    game.turns(SECONDS_TO_SAVE * 30);
    return question;
  }

  void change(const std::string& sql) {
    server.close();
    server.edit(sql);
    server.start();
  }

  ServerProgram server;
  int level = 0;
};

TEST_F(HomeTest, ANewDeviceIsOfferedTheOldGame) {
  const TestFolder old, another;
  EXPECT_EQ(start(old), "");
  change("UPDATE players SET level = 7");
  EXPECT_NE(start(another, Key::BACK), "");
  EXPECT_EQ(level, 1);
  EXPECT_NE(start(another), "") << "he has lost nothing yet";
  EXPECT_EQ(level, 7);
  EXPECT_EQ(start(another), "");
  EXPECT_EQ(level, 7);
}

TEST_F(HomeTest, WhoeverHasLostHisGameHearsItBeforeANewOneBegins) {
  const TestFolder device;
  start(device);
  change("UPDATE players SET level = 7");
  EXPECT_EQ(start(device), "");
  server.close();
  std::filesystem::remove(server.playersFile());
  server.start();
  EXPECT_NE(start(device), "");
  EXPECT_EQ(level, 1);
  EXPECT_EQ(start(device), "");
}

TEST_F(HomeTest, WhoeverMovesWithoutHisServerHearsItToo) {
  const TestFolder device;
  start(device);
  change("UPDATE players SET level = 7");
  start(device);
  server.close();
  server.move();
  std::filesystem::remove_all(server.playersFile().parent_path());
  server.start();
  EXPECT_NE(start(device), "");
  EXPECT_EQ(start(device), "");
}

}  // namespace

}  // namespace ravelo
