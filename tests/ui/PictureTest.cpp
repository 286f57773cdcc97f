#include "EveryPlayer.h"
#include "account/friends/MobilePreConnectToFacebook.h"
#include "account/friends/MobilePreConnectToFacebookChooseLogin.h"
#include "base/Text.h"
#include "engine/device/MobileSetup.h"
#include "engine/events/FwEventType.h"
#include "engine/settings/Settings.h"
#include "engine/setup/GameData.h"
#include "engine/start/MobileMessage.h"
#include "engine/start/MobilePopups.h"
#include "engine/start/MobilePreloader.h"
#include "platform/display/Layer.h"
#include "platform/display/Quad.h"
#include "platform/input/Keyboard.h"
#include "ui/dialogs/GamePreloader.h"
#include "ui/dialogs/MessageDialogs.h"
#include "ui/dialogs/PopupManager.h"
#include "ui/dialogs/ScreenLoader.h"
#include "ui/scene/SceneStarling.h"

namespace ravelo {
namespace {

TEST(Picture, MessagesDarkenTheSceneAndACurtainHidesAll) {
  ScreenRun screen;
  screen.addPacks({"dialogs"});
  screen.device->setGameLayerRunning(true);
  const auto ground = std::make_shared<Quad>(Settings::SCENE_WIDTH(), Settings::SCENE_HEIGHT(), 0x8060A0);
  SceneStarling::scene().addChildAt(ground, 0);

  MessageDialogs::install();
  int answers = 0;
  Message::showMessage("Every animal has found its friends.", "Well done!", "OK", [&] { ++answers; });
  Message::showConnectionProblem([&] { ++answers; });
  Message::showError("server_error_message", "ERROR", "OK", [&] { ++answers; });
  Message::showMessageYesNo("are_you_sure", "MESSAGE", "YES", "NO", [&] { ++answers; });
  for (const auto* name : {"message_question", "message_error", "message_connection", "message"}) {
    screen.seconds(0.5);
    const auto frame = screen.look(name);
    EXPECT_EQ(frame.colorAt(5, 5), 0x403050u);
    EXPECT_EQ(frame.colorAt(1275, 715), 0x403050u);
    EXPECT_NE(frame.colorAt(640, 360), 0x403050u);
    PopupManager::current()->onDefault();
  }
  screen.seconds(0.5);
  EXPECT_EQ(answers, 4);
  EXPECT_FALSE(PopupManager::isNowPopupDisplayed());

  ScreenLoader::show();
  screen.seconds(1);
  const auto hidden = screen.look("curtain");
  EXPECT_NE(hidden.colorAt(5, 5), 0x8060A0u);
  Message::showMessageYesNo("PICTURES_NOT_LOADED", "ERROR", "BUTTON_TRY_AGAIN", "SETTING_BACK_TO_MAP");
  screen.seconds(0.1);
  EXPECT_NE(screen.look("question_before_curtain").colorAt(640, 360), hidden.colorAt(640, 360));
}

TEST(Picture, TheBusyOverlayGoesWithTheLastWait) {
  ScreenRun screen;
  GamePreloader::preloaderShowForAction("EARLY");
  EXPECT_FALSE(GamePreloader::getInstance().isVisible());

  Framework::applicationIsReady() = true;
  const auto isShown = [&] {
    screen.seconds(0.5);
    return GamePreloader::getInstance().isVisible();
  };
  GamePreloader::preloaderShowForAction("BILLING");
  GamePreloader::preloaderShowForAction("BILLING");
  GamePreloader::preloaderShowForAction("LOAD_PACKS");
  EXPECT_TRUE(isShown());
  screen.look("busy");
  GamePreloader::preloaderHideForAction("BILLING");
  EXPECT_TRUE(isShown());
  GamePreloader::preloaderHideForAction("LOAD_PACKS");
  EXPECT_FALSE(isShown());

  GamePreloader::listenToBus();
  Framework::dispatchEventWith(FwEventType::MAIN_APP_SHOW_PRELOADER_60);
  EXPECT_TRUE(isShown());
  Framework::dispatchEventWith(FwEventType::MAIN_APP_HIDE_PRELOADER_60);
  EXPECT_FALSE(isShown());

  GamePreloader::preloaderShowForAction("BILLING");
  EXPECT_TRUE(isShown());
  screen.seconds(GamePreloader::LONGEST_WAIT / 1000.0);
  EXPECT_FALSE(isShown());
}

// Before any pack is loaded.
TEST(Picture, TheStartIsReadByAll) {
  ScreenRun screen(EveryPlayer::WIDTHS[2], EveryPlayer::HEIGHT);
  GameData::init();
  const auto press = [&](int key) {
    return [&screen, key] {
      screen.device->keyboard().press({.keyCode = key});
      screen.device->keyboard().release({.keyCode = key});
    };
  };
  const auto ask = [](std::string_view name) {
    auto text = MobileSetup::hardcodedToken(name, Settings::LANGUAGE());
    text = Text::replaceAll(Text::replaceAll(text, "{level}", "1280"), "{date}", "28.12.2028");
    MobileMessage::show({.title = "oops", .message = text, .yes = {"continue"}, .no = {"exit"}});
  };
  MobilePreloader::show();
  EveryPlayer::look(
      screen,
      {{"start_loading", [] { MobilePreloader::setText(Locale::T("TEXT_LOADING")); }, 0.2, [] {}},
       {"start_connection", [] { MobilePopups::onConnectionError(); }, 0.6, press(Key::ENTER)},
       {"start_update", [] { MobilePopups::clientUpdateAvailable(); }, 0.2, press(Key::BACK)},
       {"start_found", [&] { ask("game_is_found"); }, 0.2, press(Key::BACK)},
       {"start_lost", [&] { ask("game_is_lost"); }, 0.2, press(Key::BACK)},
       {"start_older",
        [] { MobileMessage::show({.title = "oops", .message = "game_is_older", .yes = {"ok"}}); }, 0.6,
        press(Key::ENTER)},
       {"start_login", [] { MobilePreConnectToFacebook::enter([] {}); }, 1, press(Key::BACK)},
       {"start_balance",
        [] {
          const auto game = [](int level, int coins) {
            return Value::map({{"level", level},
                               {"progress", level * 100 / 80},
                               {"coins", coins},
                               {"credits", 0},
                               {"boosters", 38}});
          };
          MobilePreConnectToFacebookChooseLogin::show(
              Value::map({{"social", game(80, 12450)}, {"guest", game(17, 120)}}));
        },
        0.2, [] { MobilePreConnectToFacebookChooseLogin::hide(); }}},
      Framework::stage());
}

}  // namespace
}  // namespace ravelo
