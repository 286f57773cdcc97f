#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "account/billing/DepositsList.h"
#include "account/player/FwUser.h"
#include "account/promotions/PromoManager.h"
#include "base/Json.h"
#include "engine/core/CommonVariables.h"
#include "engine/setup/GameData.h"
#include "engine/transport/Time.h"
#include "platform/controls/Button.h"
#include "platform/display/Container.h"
#include "screens/shop/MenuSuccessfulBuySB.h"
#include "screens/shop/MenuUnSuccessfulBuySB.h"
#include "screens/shop/Shops.h"
#include "ui/EveryPlayer.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {
namespace {

using Product = std::shared_ptr<ravelo::Product>;

Product product(std::string_view code) {
  return DepositsList::getProductByCode(code);
}

void runDeal(const char* code, int secondsLeft) {
  const int all = CommonVariables::Promo()[code]["active_interval"].toInt();
  const double shown = Time::serverUnixTime() - all + secondsLeft;
  Framework::user().PromosHistory = Value::map({{code, Value::map({{"last_showed_date", shown}})}});
}

void showAllPacks() {
  static_cast<UIContainerSB&>(*PopupManager::current())
      .getDialogElement("btn_more_offers")
      ->dispatchEventWith(Button::TRIGGERED);
}

const std::vector<EveryPlayer::Sight> DIALOGS = {
    {"shop_packs", [] { Shops::showPacks(); }},
    {"shop_all_packs",
     [] {
       Shops::showPacks();
       showAllPacks();
     }},
    {"shop_boosters", [] { Shops::showBoosters("sb_paint"); }},
    {"shop_no_lives",
     [] {
       Framework::user().LifeTime = static_cast<int>(Time::serverUnixTime());
       Framework::user().Life = 0;
       Shops::showLives();
     }},
    {"shop_lives",
     [] {
       Framework::user().Life = 3;
       Shops::showLives();
     }},
    {"shop_deal",
     [] {
       Framework::user().cohort = "payer_20";
       runDeal("super_deal", 3725);
       Shops::showSuperDeal("super_deal");
     }},
    {"shop_bought", [] { PopupManager::showPopup<MenuSuccessfulBuySB>(product("gb_pick_pack_1")); }},
    {"shop_not_bought",
     [] {
       PopupManager::showPopup<MenuUnSuccessfulBuySB>(product("coins_pack_3"), 1,
                                                      std::string("purchase_failed_try_again"));
     }},
};

class ShopPictureTest : public testing::Test {
 protected:
  void SetUp() override {
    if (!std::filesystem::exists(BINARY_DIR "/packs/dialogs.pack"))
      GTEST_SKIP() << "the content is not built";
  }
  static void open(ScreenRun& game) {
    game.addPacks({"ingame", "dialogs"});
    GameData::init();
    CommonVariables::initializeVariables();
    PromoManager::initPromos({{"super_deal", {}}, {"super_deal2", {}}});
    DepositsList::saveDepositsList(
        Json::parse(Folder(SOURCE_DIR "/content/data").read("products.json").value_or("")));
    game.device->setGameLayerRunning(true);
  }
};

TEST_F(ShopPictureTest, PlayersFindWhatSuitsThem) {
  ScreenRun game;
  open(game);
  const auto rows = [] {
    std::string codes;
    const auto& shop = static_cast<UIContainerSB&>(*PopupManager::current());
    for (const auto& row : shop.getDialogElement<Container>("packs")->children())
      codes += row->name.substr(0, 1) + row->name.back();
    return codes;
  };
  const struct {
    const char *status, *cohort, *first, *all;
  } cases[] = {
      {"not_payer", "not_payer", "s1c1c2c4", "s1s2s3s4s5s6c1c2c3c4c5c6"},
      {"not_active_payer", "payer_10", "s2c1c2c4", "s2s3s4s5s6c1c2c3c4c5c6"},
      {"active_payer", "payer_30", "s6c6c5c4", "s6s5s4s3s2c6c5c4c3c2c1"},
      {"active_payer", "payer_2", "s2c4c3c2", "s6s5s4s3s2c6c5c4c3c2c1"},
      {"active_payer", "other", "s2c4c2c1", "s6s5s4s3s2c6c5c4c3c2c1"},
  };
  for (const auto& [status, cohort, first, all] : cases) {
    Framework::user().setPayerStatus(status);
    Framework::user().cohort = cohort;
    Shops::showPacks();
    EXPECT_EQ(rows(), first) << status << cohort;
    showAllPacks();
    EXPECT_EQ(rows(), all) << status << cohort;
    PopupManager::hideAllPopups();
    game.seconds(0.3);
  }

  // A deal that has just begun waits for the server to say how long it runs.
  for (int time = 0; time < 2; ++time) {
    runDeal("super_deal2", -1);
    Shops::showSuperDeal("super_deal2");
    game.seconds(4);
    EXPECT_TRUE(PopupManager::current());
    runDeal("super_deal2", 60);
    game.seconds(3);
    EXPECT_TRUE(PopupManager::current());
    runDeal("super_deal2", -1);
    game.seconds(0.5);
    EXPECT_FALSE(PopupManager::current());
  }
}

TEST_F(ShopPictureTest, EveryWordIsReadInEveryLanguage) {
  ScreenRun game(EveryPlayer::WIDTHS[2], EveryPlayer::HEIGHT);
  open(game);
  Framework::user().Money = 64;
  EveryPlayer::look(game, DIALOGS);
}

}  // namespace
}  // namespace ravelo
