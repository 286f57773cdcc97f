#include <gtest/gtest.h>

#include <cstdint>
#include <string_view>

#include "../../ui/ScreenRun.h"
#include "account/player/FwUser.h"
#include "account/shop/DepositsList.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/GameFacade.h"
#include "engine/events/GameState.h"
#include "engine/setup/GameData.h"
#include "platform/display/Container.h"
#include "platform/display/Layer.h"
#include "platform/display/Stage.h"
#include "platform/display/TouchRouter.h"
#include "screens/map/MapLivesPanelSB.h"
#include "screens/promotions/Promotions.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {
namespace {

std::string_view shown() {
  const auto dialog = PopupManager::current();
  return dialog ? dialog->className() : "";
}

// With promotions of the tests and the goods of the game.
TEST(Promotions, ADealOpensOnTheMapAndStaysAtHandThere) {
  ScreenRun game;
  game.addPacks({"ingame", "dialogs", "map"});
  game.device->setGameLayerRunning(true);
  GameData::init();
  GameFacade::initialize();
  CommonVariables::initializeVariables();
  CommonVariables::Promo() =
      Json::parse(Folder(SOURCE_DIR "/tests/content/data").read("game_data.json").value_or(""))["promos"];
  DepositsList::saveDepositsList(
      Json::parse(Folder(SOURCE_DIR "/content/data").read("products.json").value_or("")));
  Framework::user().setLevel(12);
  GameFacade::model()->setState(GameState::LOBBY);
  Promotions::begin();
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
  PopupManager::current()->onBack();
  game.seconds(0.5);
  Promotions::showOnMap();
  Promotions::showAfterLoss();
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

  // The next day it comes back, but it does not follow the player into a level.
  game.device->handClock()->advance(std::int64_t{48} * 3600 * 1000);
  game.seconds(0.5);
  EXPECT_FALSE(panel.getDialogElement("sale")->isVisible());
  Promotions::showOnMap();
  EXPECT_EQ(shown(), "MenuSuperDealSB");
  GameFacade::model()->setState(GameState::GAME);
  game.seconds(0.5);
  EXPECT_EQ(shown(), "");
}

}  // namespace
}  // namespace ravelo
