#include <gtest/gtest.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

#include "HeadlessGame.h"
#include "InstalledFiles.h"
#include "account/player/FwUser.h"
#include "engine/core/Framework.h"
#include "engine/level/GameModelConfig.h"
#include "engine/locale/Locale.h"
#include "screens/Lobby.h"
#include "screens/map/MapContainer.h"
#include "server/GameClient.h"
#include "ui/dialogs/ScreenLoader.h"

namespace ravelo {
namespace {

class DamagedFiles : public testing::Test {
 protected:
  ~DamagedFiles() override {
    game.reset();
    std::filesystem::remove_all(folder);
  }

  void launch() {
    game.reset();
    game = std::make_unique<HeadlessGame>(folder, server.address(), std::chrono::seconds(30), nullptr, false,
                                          installed.folder());
  }
  // The player reads that pictures are missing, and what else he can do.
  testing::AssertionResult isOffered(std::string_view button) {
    return game->happens([question = std::string(button)] {
      return HeadlessGame::openQuestion() == Locale::T("ERROR") + " / " + Locale::T(question);
    });
  }
  testing::AssertionResult isOnMap() {
    return game->happens([] {
      const auto point = MapContainer::getInstance().getRoadPoint(Framework::user().Level());
      return point && point->stage() && Framework::applicationIsReady() && !ScreenLoader::isDown();
    });
  }
  testing::AssertionResult isInLevel() {
    return game->happens([] {
      return GameModelConfig::isLoaded() && Framework::applicationIsReady() && !ScreenLoader::isDown();
    });
  }

  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("ravelo_damaged_" + std::to_string(getpid()));
  const InstalledFiles installed{folder / "installed"};
  ServerProgram server{SHIPPED_CONTENT};
  std::unique_ptr<HeadlessGame> game;
};

TEST_F(DamagedFiles, LeaveAWayFromALevelToTheMapAndBack) {
  installed.damage("ingame.pack");
  launch();  // of somebody new, who begins with a level
  ASSERT_TRUE(isOffered("SETTING_BACK_TO_MAP"));
  game->pressButton(Key::BACK);
  ASSERT_TRUE(isOnMap());
  Lobby::getInstance().hideLobby();
  ASSERT_TRUE(isOffered("SETTING_BACK_TO_MAP"));
  EXPECT_TRUE(ScreenLoader::isDown());
  game->pressButton();  // once more, in vain
  ASSERT_TRUE(isOffered("SETTING_BACK_TO_MAP"));
  game->pressButton(Key::BACK);
  ASSERT_TRUE(isOnMap());

  installed.repair("ingame.pack");
  installed.damage("map.pack");
  installed.damage("place_2.pack");  // what lies behind the board, which can do without
  server.edit("UPDATE players SET level = 30");
  launch();
  ASSERT_TRUE(isOffered("BUTTON_PLAY"));
  game->pressButton(Key::BACK);
  ASSERT_TRUE(isInLevel());
  Lobby::getInstance().showWithLoader();
  ASSERT_TRUE(isOffered("BUTTON_PLAY"));
  game->pressButton(Key::BACK);
  ASSERT_TRUE(isInLevel());
}

}  // namespace
}  // namespace ravelo
