#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <functional>
#include <string>

#include "HeadlessGame.h"
#include "account/player/FwUser.h"
#include "engine/core/Framework.h"
#include "engine/transport/Http.h"
#include "engine/transport/Time.h"
#include "screens/shop/Shops.h"
#include "server/GameClient.h"
#include "ui/dialogs/MessageDialogs.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {

namespace {

// A player in the shops, and the real server.
class ShopTest : public testing::Test {
 protected:
  ShopTest() {
    EXPECT_TRUE(happens([] { return Framework::applicationIsReady() && !Http::waitingSyncRequests(); }));
    MessageDialogs::install();
  }
  ~ShopTest() override { std::filesystem::remove_all(folder); }

  testing::AssertionResult happens(const std::function<bool()>& condition) { return game.happens(condition); }
  static std::string_view shown() {
    const auto dialog = PopupManager::current();
    return dialog ? dialog->className() : "";
  }
  void comeIn() {
    for (int turn = 0; turn < 15; ++turn)
      game.turn();
  }
  // The main key of a dialog, and what comes of it.
  testing::AssertionResult press(std::string_view next) {
    comeIn();
    game.pressButton();
    return happens([=] { return shown() == next; });
  }
  testing::AssertionResult buy(std::string_view button, std::string_view next) {
    comeIn();
    if (!game.tap(button)) return testing::AssertionFailure() << "nothing to buy";
    return happens([=] { return shown() == next; });
  }
  static int coins() { return static_cast<int>(Framework::user().Money()); }

  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("ravelo_shop_" + std::to_string(getpid()));
  ServerProgram server;
  HeadlessGame game{folder, server.address()};
};

TEST_F(ShopTest, WhoeverLacksCoinsFindsSomeAndComesBack) {
  const int before = coins();
  Shops::showPacks();
  EXPECT_TRUE(buy("btn_buy", "MenuMessageYesNoSB"));  // nobody pays anything here
  EXPECT_TRUE(press("MenuSuccessfulBuySB"));
  ASSERT_TRUE(happens([=] { return coins() > before; }));
  EXPECT_TRUE(press(""));
  EXPECT_EQ(Framework::user().PayerStatus(), "active_payer");

  Shops::showBoosters("sb_fly");
  Framework::user().Money = 0;
  EXPECT_TRUE(buy("BTN_BUY", "MenuShopPacksSB"));
  PopupManager::current()->onBack();
  ASSERT_TRUE(happens([] { return shown() == "MenuShopBoostersSB"; }));
  PopupManager::current()->onBack();
  EXPECT_TRUE(happens([] { return shown().empty(); }));
}

TEST_F(ShopTest, ALifeIsThereAtOnceAndARefusalIsTold) {
  // The first level has cost a life. With that one bought, the server knows better than a game that has none.
  const auto buyLife = [this](std::string_view next) {
    Framework::user().LifeTime = Time::serverUnixTime();
    Framework::user().Life = 0;
    Shops::showLives();
    EXPECT_TRUE(buy("BTN_BUY", next));
    EXPECT_EQ(Framework::user().Life(), 5);
  };
  buyLife("MenuSuccessfulBuySB");
  EXPECT_TRUE(press(""));
  buyLife("MenuMessageErrorSB");
  EXPECT_TRUE(press("MenuGetLifeSB"));
}

TEST_F(ShopTest, ALostConnectionLosesNoPurchase) {
  const int before = coins();
  Framework::user().LifeTime = Time::serverUnixTime();
  Framework::user().Life = 0;
  Shops::showLives();
  server.kill();
  EXPECT_TRUE(buy("BTN_BUY", "MenuConnectionProblemSB"));
  server.start();
  EXPECT_TRUE(press("MenuSuccessfulBuySB"));
  EXPECT_LT(coins(), before);
  EXPECT_TRUE(press(""));
}

}  // namespace

}  // namespace ravelo
