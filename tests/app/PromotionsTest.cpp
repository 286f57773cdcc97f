#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "HeadlessGame.h"
#include "account/player/FwUser.h"
#include "account/promotions/PromoManager.h"
#include "account/server/Application.h"
#include "base/Text.h"
#include "board/scene/BubbleMain.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/GameFacade.h"
#include "engine/events/GameState.h"
#include "engine/log/Debug.h"
#include "platform/files/Folder.h"
#include "screens/Lobby.h"
#include "screens/game/GameField.h"
#include "server/GameClient.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {
namespace {

// A player on level 3 and the real server.
class PromotionsOfTheGame : public testing::Test {
 protected:
  PromotionsOfTheGame() {
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    std::filesystem::copy(OWN_CONTENT, content, std::filesystem::copy_options::recursive);
    server = std::make_unique<ServerProgram>(content);
    EXPECT_TRUE(start());
    server->edit("UPDATE players SET level = 3, lives = 1, life_time = unixepoch()");
    EXPECT_TRUE(start());
  }
  ~PromotionsOfTheGame() override {
    game.reset();
    std::filesystem::remove_all(folder);
  }

  testing::AssertionResult start() {
    game.reset();
    game = std::make_unique<HeadlessGame>(folder, server->address());
    return happens([] { return Framework::applicationIsReady(); });
  }
  testing::AssertionResult happens(const std::function<bool()>& condition) {
    return game->happens(condition);
  }
  testing::AssertionResult opens(std::string_view dialog) { return game->opens(dialog); }

  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("ravelo_promotions_" + std::to_string(getpid()));
  const std::filesystem::path content = folder / "content";
  std::unique_ptr<ServerProgram> server;
  std::unique_ptr<HeadlessGame> game;
};

TEST_F(PromotionsOfTheGame, ADealIsOverOnceItIsBought) {
  ASSERT_TRUE(opens("MenuSuperDealSB")) << Debug::getAllLog("\n");
  ASSERT_TRUE(happens([] { return PromoManager::timeLeft("super_deal") > 0; }));
  ASSERT_TRUE(game->tap("btn_buy"));
  ASSERT_TRUE(opens("MenuMessageYesNoSB"));  // nobody pays anything here
  game->pressButton();
  ASSERT_TRUE(opens("MenuSuccessfulBuySB"));
  EXPECT_TRUE(happens([] { return PromoManager::timeLeft("super_deal") == 0; }));

  bool isNoted = false;
  PromoManager::setPromoDontShowAgain("super_deal", [&](const Value&) { isNoted = true; });
  ASSERT_TRUE(happens([&] { return isNoted; }));
  EXPECT_FALSE(PromoManager::showPromo("super_deal"));
}

// One deal greets him on the map, the other comforts him when his last life is gone.
TEST_F(PromotionsOfTheGame, ComeAtLoginAndAfterTheLastLife) {
  ASSERT_TRUE(opens("MenuSuperDealSB")) << Debug::getAllLog("\n");
  PopupManager::current()->onBack();

  // Two hours later.
  server->edit("UPDATE promotions SET shown = shown - 7300");
  CommonVariables::MainApp().updateUserData();
  ASSERT_TRUE(happens([] { return PromoManager::timeLeft("super_deal") == 0; }));
  Framework::user().setLastLevel(3);
  Lobby::getInstance().hideLobby();
  const auto level = [] { return GameField::getInstance().scene(); };
  ASSERT_TRUE(happens([&] { return level() && Framework::user().Life() == 0; }));
  level()->surrender();
  ASSERT_TRUE(opens("MenuLoseGameSB")) << Debug::getAllLog("\n");
  PopupManager::current()->onBack();
  ASSERT_TRUE(opens("MenuSuperDeal2SB")) << Debug::getAllLog("\n");
  EXPECT_EQ(GameFacade::model()->state(), GameState::LOBBY);

  // The other one leaves the server's list.
  const Folder tables(content / "data");
  tables.write("game_data.json", Text::replaceAll(tables.read("game_data.json").value(),
                                                  "\"super_deal\":", "\"super_deal_of_old\":"));
  server->close();
  server->start();
  PromoManager::loadPromos();
  ASSERT_TRUE(happens([] { return !CommonVariables::Promo().has("super_deal"); }));
  ASSERT_TRUE(PopupManager::current());
  EXPECT_FALSE(PopupManager::current()->isClosing());
}

}  // namespace
}  // namespace ravelo
