#include <gtest/gtest.h>

#include <cstdint>
#include <string_view>
#include <utility>

#include "../../ui/ScreenRun.h"
#include "account/billing/DepositsList.h"
#include "account/friends/SocialNetwork.h"
#include "account/player/FwUser.h"
#include "account/promotions/PromoCodes.h"
#include "account/promotions/PromoManager.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/GameFacade.h"
#include "engine/events/GameState.h"
#include "engine/log/Debug.h"
#include "engine/setup/GameData.h"
#include "platform/display/Container.h"
#include "platform/display/Layer.h"
#include "platform/display/Stage.h"
#include "platform/display/TouchRouter.h"
#include "screens/map/MapLivesPanelSB.h"
#include "screens/promotions/LikePromo.h"
#include "screens/promotions/Promotions.h"
#include "screens/shop/Shops.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {
namespace {

std::string_view shown() {
  const auto dialog = PopupManager::current();
  return dialog ? dialog->className() : "";
}

// With promotions of the tests and the goods of the game. The prices are still to come.
class PromotionsOnTheMap : public testing::Test {
 protected:
  PromotionsOnTheMap() : PromotionsOnTheMap(read("tests/content/data/game_data.json")["promos"]) {}
  explicit PromotionsOnTheMap(const Value& promos) {
    game.addPacks({"ingame", "dialogs", "map"});
    game.device->setGameLayerRunning(true);
    GameData::init();
    GameFacade::initialize();
    CommonVariables::initializeVariables();
    CommonVariables::Promo() = promos;
    Framework::user().setLevel(12);
    GameFacade::model()->setState(GameState::LOBBY);
    Promotions::begin();
  }
  static Value read(const char* file) { return Json::parse(Folder(SOURCE_DIR).read(file).value_or("")); }
  static void fillShops() { DepositsList::saveDepositsList(read("content/data/products.json")); }
  void close() {
    PopupManager::current()->onBack();
    game.seconds(0.5);
  }

  ScreenRun game;
};

TEST(PromotionsOfTheGame, AllHaveAWindow) {
  const ScreenRun game;
  GameData::init();
  CommonVariables::initializeVariables();
  ASSERT_GT(CommonVariables::Promo().size(), 0u);
  for (const auto code : PromoCodes::CALLS)
    CommonVariables::Promo().set(code, Value::map());
  Promotions::begin();
  EXPECT_EQ(Debug::getAllLog().find("PromoManager.updatePromos"), std::string::npos) << Debug::getAllLog();
}

TEST_F(PromotionsOnTheMap, ADealOpensAndStaysAtHand) {
  fillShops();
  auto& panel = MapLivesPanelSB::getInstance();
  panel.show();
  game.seconds(0.2);
  EXPECT_FALSE(panel.getDialogElement("sale")->isVisible());

  Promotions::showAtLogin();
  EXPECT_EQ(shown(), "") << "no prices yet";
  DepositsList::init();
  game.seconds(0.5);
  ASSERT_EQ(shown(), "MenuSuperDealSB");
  game.seconds(10);
  game.look("promo_deal");
  close();
  PromoManager::showNextPromo(PromoManager::PLACE_LOBBY);
  PromoManager::showNextPromo(PromoManager::PLACE_ROUND_END);
  EXPECT_EQ(shown(), "") << "one at a time";

  ASSERT_TRUE(panel.getDialogElement("sale")->isVisible());
  game.look("promo_map");
  const auto key = panel.getDialogElement("sale")->boundsIn(*Framework::stageStarling()).center();
  for (const auto kind : {PointerInput::Kind::DOWN, PointerInput::Kind::UP}) {
    game.device->touches().push({.kind = kind, .position = game.device->gameLayer()->toWindow(key)});
    game.turns(1);
  }
  game.seconds(0.5);
  EXPECT_EQ(shown(), "MenuSuperDealSB");
  PopupManager::hideAllPopups();

  // Two days later it comes back, but it does not follow the player into a level.
  game.device->handClock()->advance(std::int64_t{48} * 3600 * 1000);
  game.seconds(0.5);
  EXPECT_FALSE(panel.getDialogElement("sale")->isVisible());
  PromoManager::showNextPromo(PromoManager::PLACE_LOBBY);
  EXPECT_EQ(shown(), "MenuSuperDealSB");
  GameFacade::model()->setState(GameState::GAME);
  game.seconds(0.5);
  EXPECT_EQ(shown(), "");
}

struct ADealWithoutALimit : PromotionsOnTheMap {
  ADealWithoutALimit()
      : PromotionsOnTheMap(Value::map({{"super_deal", Value::map({{"place_to_show", "login"}})}})) {}
};
TEST_F(ADealWithoutALimit, StaysOpen) {
  fillShops();
  DepositsList::init();
  Promotions::showAtLogin();
  game.seconds(10);
  game.look("promo_endless");
  EXPECT_EQ(shown(), "MenuSuperDealSB");
}

TEST_F(PromotionsOnTheMap, WhileTheAvatarWalksADealBeginsUnseen) {
  fillShops();
  DepositsList::init();
  PopupManager::isMovedAvatarOnMapToTarget() = true;
  Promotions::showAtLogin();
  PopupManager::isMovedAvatarOnMapToTarget() = false;
  EXPECT_EQ(shown(), "");
  EXPECT_EQ(Promotions::runningDeal().code, PromoCodes::SUPER_DEAL) << "the map's key opens it";
}

TEST_F(PromotionsOnTheMap, ADealWaitsBehindWhatIsOpen) {
  DepositsList::saveDepositsList(Json::parse(R"([{"code": "coins", "type": "coins"}])"));
  DepositsList::init();
  PromoManager::showNextPromo(PromoManager::PLACE_LOBBY);
  EXPECT_EQ(Framework::user().PromosHistory().size(), 0) << "there is nothing to sell";

  fillShops();
  Shops::showPacks();
  PromoManager::showNextPromo(PromoManager::PLACE_LOBBY);
  game.seconds(0.5);
  ASSERT_EQ(shown(), "MenuShopPacksSB");
  close();
  EXPECT_EQ(shown(), "MenuSuperDealSB");
}

TEST_F(PromotionsOnTheMap, APageAsksForItsNextRoundNumberOfLikes) {
  const std::pair<int, int> targets[] = {{0, 0},           {1, 1000},        {7000, 9000},
                                         {83333, 100'000}, {83334, 110'000}, {2'000'000'000, INT32_MAX}};
  for (const auto& [likes, target] : targets)
    EXPECT_EQ(LikePromo::targetOf(likes), target) << likes;

  SocialNetwork::likes() = 83334;
  Shops::showPacks();
  PromoManager::showPromoPopup("like");  // it doesn't wait for its turn
  game.seconds(1);
  game.look("promo_like");
  ASSERT_EQ(shown(), "LikePromo");
  const auto touch = [this](Point place) {
    for (const auto kind : {PointerInput::Kind::DOWN, PointerInput::Kind::UP}) {
      game.device->touches().push({.kind = kind, .position = game.device->gameLayer()->toWindow(place)});
      game.turns(1);
    }
    game.seconds(0.5);
  };
  touch({500, 60});
  EXPECT_EQ(shown(), "LikePromo");
  touch({500, 400});
  EXPECT_EQ(shown(), "MenuShopPacksSB") << "beside it";
}

}  // namespace
}  // namespace ravelo
