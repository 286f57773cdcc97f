#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

#include "account/player/FwUser.h"
#include "account/shop/DepositsList.h"
#include "base/Json.h"
#include "board/actions/FrameSheet.h"
#include "engine/core/CommonVariables.h"
#include "engine/locale/Locale.h"
#include "engine/setup/GameData.h"
#include "engine/transport/Time.h"
#include "platform/controls/Button.h"
#include "platform/display/Container.h"
#include "platform/text/TextField.h"
#include "screens/shop/MenuSuccessfulBuySB.h"
#include "screens/shop/MenuUnSuccessfulBuySB.h"
#include "screens/shop/Shops.h"
#include "ui/ScreenRun.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {
namespace {

using Product = std::shared_ptr<ravelo::Product>;

struct Shown {
  const char* name;
  std::function<void()> show;
};

Product product(std::string_view code) {
  return DepositsList::getProductByCode(code);
}

void showAllPacks() {
  static_cast<UIContainerSB&>(*PopupManager::current())
      .getDialogElement("btn_more_offers")
      ->dispatchEventWith(Button::TRIGGERED);
}

const Shown DIALOGS[] = {
    {"packs", [] { Shops::showPacks(); }},
    {"all_packs",
     [] {
       Shops::showPacks();
       showAllPacks();
     }},
    {"boosters", [] { Shops::showBoosters("gb_color_bomb"); }},
    {"no_lives",
     [] {
       Framework::user().LifeTime = static_cast<int>(Time::serverUnixTime());
       Framework::user().Life = 0;
       Shops::showLives();
     }},
    {"lives",
     [] {
       Framework::user().Life = 3;
       Shops::showLives();
     }},
    {"deal",
     [] {
       Framework::user().cohort = "payer_20";
       Shops::showSuperDeal("super_deal", [] { return 3725; });
     }},
    {"bought", [] { PopupManager::showPopup<MenuSuccessfulBuySB>(product("gb_pick_pack_1")); }},
    {"not_bought",
     [] {
       PopupManager::showPopup<MenuUnSuccessfulBuySB>(product("coins_pack_3"), 1,
                                                      std::string("purchase_failed_try_again"));
     }},
};

// Where letters stand on the screen.
struct Words {
  std::string text;
  Rectangle place;
  double size;  // of the letters, compared with what was designed
};
void collectWords(const Node& node, std::vector<Words>& all) {
  if (!node.isVisible()) return;
  if (const auto* field = dynamic_cast<const TextField*>(&node); field && !field->text().empty())
    all.push_back({field->text(), field->matrixToStage().boundsOf(field->textBounds()),
                   field->letterSize() / field->format().size});
  if (const auto* container = dynamic_cast<const Container*>(&node))
    for (const auto& child : container->children())
      collectWords(*child, all);
}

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
    int left = 0;
    Shops::showSuperDeal("super_deal2", [&] { return left; });
    game.seconds(4);
    EXPECT_TRUE(PopupManager::current());
    left = 60;
    game.seconds(3);
    EXPECT_TRUE(PopupManager::current());
    left = 0;
    game.seconds(0.5);
    EXPECT_FALSE(PopupManager::current());
  }
}

// Every dialog of the shops in windows of three shapes, and in every language: frames/shop_*.png. Texts are
// set alike in all windows.
TEST_F(ShopPictureTest, EveryWordIsReadInEveryLanguage) {
  const std::vector<std::string> all = {"en", "ru", "de", "fr", "es", "it", "pt"}, longest = {"ru"};
  for (const int width : {960, 1280, 1560}) {
    ScreenRun game(width, 720);
    open(game);
    Framework::user().Money = 64;
    for (const auto& [name, show] : DIALOGS) {
      FrameSheet sheet(3);
      for (const auto& language : width == 1280 ? all : longest) {
        SCOPED_TRACE(std::string(name) + " " + language + " " + std::to_string(width));
        Settings::setSetting("LANGUAGE", language);
        Locale::init();
        show();
        game.seconds(0.4);
        ASSERT_TRUE(PopupManager::current());
        std::vector<Words> words;
        collectWords(*PopupManager::current()->MC(), words);
        for (const auto& [text, place, size] : words) {
          EXPECT_GE(size, 0.6) << text;
          EXPECT_GE(place.x, 0) << text;
          EXPECT_LE(place.x + place.width, Settings::SCENE_WIDTH()) << text;
        }
        sheet.add(game.device->renderer().readPixels().halved());
        PopupManager::hideAllPopups();
        game.seconds(0.2);
      }
      EXPECT_TRUE(sheet.print().savePng(BINARY_DIR "/frames/shop_" + std::string(name) + "_" +
                                        std::to_string(width) + ".png"));
    }
  }
}

}  // namespace
}  // namespace ravelo
