#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "HeadlessGame.h"
#include "account/billing/DepositsList.h"
#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "board/scene/BubbleMain.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/GameFacade.h"
#include "engine/events/GameState.h"
#include "engine/transport/Http.h"
#include "platform/device/TestFolder.h"
#include "platform/display/Stage.h"
#include "screens/Lobby.h"
#include "screens/game/GameField.h"
#include "screens/map/MapContainer.h"
#include "screens/map/MapHooks.h"
#include "screens/settings/ButtonSettingsSB.h"
#include "screens/shop/MenuSuccessfulBuySB.h"
#include "screens/shop/MenuUnSuccessfulBuySB.h"
#include "screens/shop/Shops.h"
#include "server/GameClient.h"
#include "ui/dialogs/PopupManager.h"
#include "ui/dialogs/ScreenLoader.h"
#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {
namespace {

using Kind = PointerInput::Kind;
using NodePtr = std::shared_ptr<Node>;

// Somebody who presses twice and thrice where once was enough, in the game that ships.
class TwoTaps : public testing::Test {
 protected:
  static constexpr int LEVEL = 21;  // its key on the map lies where lives are sold

  void SetUp() override {
    start();
    server.edit("UPDATE players SET level = " + std::to_string(LEVEL) +
                ", next_free_spin = unixepoch() + 80000");
    start();
  }
  void start() {
    game.reset();
    game = std::make_unique<HeadlessGame>(home.path, server.address());
    ASSERT_TRUE(game->happens([] { return Framework::applicationIsReady(); }));
  }

  // All that the player has.
  void give(int coins, int lives) {
    server.edit(
        "UPDATE items SET amount = 0, expires = 1; UPDATE players SET life_time = unixepoch(), coins = " +
        std::to_string(coins) + ", lives = " + std::to_string(lives));
    const auto has = std::to_string(coins) + " coins, " + std::to_string(lives) + " lives, 0 boosters";
    CommonVariables::MainApp().updateUserData();
    ASSERT_TRUE(game->happens([&] { return owned() == has && !Http::waitingSyncRequests(); })) << owned();
  }
  static std::string owned() {
    const auto& user = Framework::user();
    return std::to_string(static_cast<int>(user.Money())) + " coins, " + std::to_string(user.Life()) +
           " lives, " + std::to_string(user.PowerUpsCount()) + " boosters";
  }

  void goToMap() {
    PopupManager::hideAllPopups();
    if (GameFacade::model()->state() != GameState::LOBBY) Lobby::getInstance().showWithLoader();
    ASSERT_TRUE(game->happens([] { return MapContainer::getInstance().getRoadPoint(LEVEL) != nullptr; }));
    ASSERT_TRUE(game->opens(""));
  }
  void beginLevel() {
    Framework::user().setLastLevel(LEVEL);
    Lobby::getInstance().hideLobby();
    ASSERT_TRUE(game->happens([this] {
      if (PopupManager::onTop()) game->pressButton(Key::BACK);
      const auto* scene = GameField::getInstance().scene();
      return !ScreenLoader::isDown() && scene && scene->weCanMove();
    }));
  }
  void offerMoves() {
    if (GameFacade::model()->state() != GameState::GAME) beginLevel();
    PopupManager::hideAllPopups();
    GameField::getInstance().showOutOfMoves();
    ASSERT_EQ(PopupManager::onTop()->className(), "MenuOutMovesSB");
  }

  static NodePtr inDialog(std::string_view path) {
    const auto dialog = std::dynamic_pointer_cast<UIContainerSB>(PopupManager::onTop());
    return dialog && dialog->MC() ? dialog->getDialogElement(path) : nullptr;
  }
  static Rectangle placeOf(const Node& node) { return node.boundsIn(*Framework::stageStarling()); }
  // A point of the key in this area. A key isn't always a rectangle.
  static std::optional<Point> pointOf(const Node& key, const Rectangle& area) {
    constexpr int STEPS = 8;
    for (int step = 0; step < STEPS * STEPS; ++step) {
      const Point point{area.x + area.width * (step % STEPS + 0.5) / STEPS,
                        area.y + area.height * (step / STEPS + 0.5) / STEPS};
      if (Framework::stageStarling()->hitTest(point)->isInside(key)) return point;
    }
    return std::nullopt;
  }
  void tap(Point place) {
    game->touch(Kind::DOWN, place);
    game->touch(Kind::UP, place);
  }
  void pressEnter() {
    game->device->keyboard().press({.keyCode = Key::ENTER});
    game->turn();
    game->device->keyboard().release({.keyCode = Key::ENTER});
    game->turn();
  }

  const TestFolder home;
  ServerProgram server{SHIPPED_CONTENT};
  std::unique_ptr<HeadlessGame> game;
};

// Under each of these keys lies, once it was pressed, another one that costs something.
TEST_F(TwoTaps, CostNoMoreThanOne) {
  const struct {
    const char* what;
    std::function<void()> open;
    const char *key, *next, *trap;
    bool isMain = false;  // Enter presses it, too
  } cases[] = {
      {"more of a booster",
       [this] {
         give(100, 5);
         goToMap();
         MapHooks::get().openLevel(LEVEL);
       },
       "booster_panel|booster_2", "MenuShopBoostersSB", "boosters|booster_2|BTN_BUY"},
      {"thanks for a booster",
       [this] {
         give(100, 5);
         goToMap();
         MapHooks::get().openLevel(LEVEL);
         PopupManager::showPopup<MenuSuccessfulBuySB>(DepositsList::getProductByCode("life"));
       },
       "BTN_GREEN", "MenuLevelStartSB", "btn_play", true},
      {"no life for a level",
       [this] {
         give(100, 0);
         goToMap();
       },
       nullptr, "MenuGetLifeSB", "BTN_BUY"},
      {"the way out of a shop",
       [this] {
         give(0, 5);
         offerMoves();
         Shops::showPacks();
       },
       "top_panel|BTN_CLOSE", "MenuOutMovesSB", "BTN_CLOSE"},
      {"the way out of a payment",
       [this] {
         give(0, 5);
         offerMoves();
         PopupManager::showPopup<MenuUnSuccessfulBuySB>(DepositsList::getProductByCode("coins_pack_1"), 1,
                                                        "purchase_cancelled");
       },
       "BTN_CLOSE", "MenuOutMovesSB", "BTN_CLOSE"},
      {"a level that is left",
       [this] {
         give(100, 5);
         beginLevel();
         ButtonSettingsSB::getInstance().quitLevel();
       },
       "btn_quit", "MenuLoseGameSB", "btn_retry"},
      {"a prize of the wheel",
       [this] {
         give(100, 5);
         goToMap();
         MapHooks::get().openWheel();
         ASSERT_TRUE(game->opens("WheelDialogSB"));
         game->tap("btn_buy");
         ASSERT_TRUE(game->happens([] { return inDialog("btn_collect")->isVisible(); }));
       },
       "btn_collect", "WheelDialogSB", "btn_buy", true},
  };
  for (const auto& [what, open, key, next, trap, isMain] : cases) {
    SCOPED_TRACE(what);
    std::optional<Rectangle> covered;         // of the key, by the one that costs something
    for (const int turns : {0, 8, 14, -8}) {  // until the next tap, or the next press of Enter
      SCOPED_TRACE(turns);
      if (turns < 0 && !isMain) continue;
      open();
      if (HasFatalFailure()) return;
      game->turns(2 * TouchRouter::SIGHT);
      const auto node = key ? inDialog(key) : MapContainer::getInstance().getRoadPoint(LEVEL);
      ASSERT_TRUE(node);
      const auto bounds = placeOf(*node);
      const auto place = pointOf(*node, covered.value_or(bounds));
      ASSERT_TRUE(place);
      turns < 0 ? pressEnter() : tap(*place);
      const auto left = owned();
      for (int again = 0; turns != 0 && again < 2; ++again) {
        game->turns(std::abs(turns) - 2);
        turns < 0 ? pressEnter() : tap(*place);
      }
      game->turns(60);
      EXPECT_EQ(owned(), left);
      ASSERT_TRUE(PopupManager::onTop());
      ASSERT_EQ(PopupManager::onTop()->className(), next);
      if (turns != 0) continue;
      const auto covering = inDialog(trap);
      ASSERT_TRUE(covering);
      covered = placeOf(*covering).intersection(bounds);
      ASSERT_FALSE(covered->isEmpty()) << "it lies elsewhere by now";
    }
  }
}

// He still means the board.
TEST_F(TwoTaps, BuyNothingThatOpensUnderAPlayingFinger) {
  give(100, 5);
  offerMoves();
  const Point key = placeOf(*inDialog("BTN_BUY")).center();
  PopupManager::onTop()->hide();
  game->turns(30);
  tap(key);
  game->turns(30);
  offerMoves();
  game->turns(30);
  tap(key);
  game->turns(6);
  ASSERT_TRUE(PopupManager::onTop()) << "he has bought moves";
  tap(key);
  EXPECT_TRUE(game->happens([] { return Framework::user().Money() < 100; })) << "now he has seen it";
}

// He knows where it will be, and taps there all the way: on the curtain, then on the map.
TEST_F(TwoTaps, FindPlayReadyAsSoonAsItComes) {
  give(100, 5);
  goToMap();
  MapHooks::get().openLevel(LEVEL);
  ASSERT_TRUE(game->opens("MenuLevelStartSB"));
  const Point play = placeOf(*inDialog("btn_play")).center();
  beginLevel();
  GameField::getInstance().showLevelWon({.level = LEVEL, .stars = 3, .score = 5000});
  ASSERT_TRUE(game->opens("MenuLevelWonSB"));
  game->turns(60);
  tap(placeOf(*inDialog("btn_next")).center());
  ASSERT_TRUE(game->happens([&] {
    if (PopupManager::onTop()) return true;
    tap(play);
    return false;
  }));
  ASSERT_EQ(PopupManager::onTop()->className(), "MenuLevelStartSB");
  game->turns(4);
  tap(play);
  EXPECT_TRUE(game->happens([] { return ScreenLoader::isDown(); }));
}

}  // namespace
}  // namespace ravelo
