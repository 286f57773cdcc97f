#include <gtest/gtest.h>

#include <string>

#include "account/billing/DepositsList.h"
#include "account/friends/Friends.h"
#include "account/friends/SocialNetwork.h"
#include "account/levels/Userlevels.h"
#include "account/player/FwUser.h"
#include "base/Text.h"
#include "engine/core/GameFacade.h"
#include "engine/events/GameState.h"
#include "engine/transport/Time.h"
#include "match3/catalogue/Vocabulary.h"
#include "platform/display/TouchRouter.h"
#include "screens/ScreenPlayer.h"
#include "screens/friends/FriendPickers.h"
#include "screens/game/OutOfMoves.h"
#include "screens/map/MapCoinsPanelSB.h"
#include "screens/map/MapLivesPanelSB.h"
#include "screens/promotions/LikePromo.h"
#include "screens/settings/ButtonSettingsSB.h"
#include "screens/shop/Shops.h"
#include "screens/start_end/LevelDialogs.h"
#include "screens/support/SupportDialogs.h"
#include "screens/tutorial/MenuTutorialSB.h"
#include "screens/tutorial/TutorialConfig.h"
#include "screens/tutorial/TutorialPanelSB.h"
#include "ui/EveryPlayer.h"
#include "ui/dialogs/MessageDialogs.h"

namespace ravelo {
namespace {

const LevelDialogs::Ways WAYS{};

// Dialogs as players of every language see them, on every kind of screen.
class EveryDialog : public testing::Test {
 protected:
  void SetUp() override {
    if (!std::filesystem::exists(BINARY_DIR "/packs/dialogs.pack"))
      GTEST_SKIP() << "the content is not built";
    game.addPacks({"ingame", "dialogs", "map"});
    GameData::init();
    CommonVariables::initializeVariables();
    DepositsList::saveDepositsList(
        Json::parse(Folder(SOURCE_DIR "/content/data").read("products.json").value_or("")));
    MessageDialogs::install();
    game.device->setGameLayerRunning(true);
    Framework::user().setLevel(4);
  }
  static void give(int boosters) {
    auto items = Value::list();
    for (const char* code : {"sb_fly", "sb_color_bomb", "sb_paint"})
      items.push(Value::map({{"id", items.size() + 1}, {"subcode", code}, {"amount", boosters}}));
    Framework::user().items().parse(items);
  }

  ScreenRun game{EveryPlayer::WIDTHS[2], EveryPlayer::HEIGHT};
};

TEST_F(EveryDialog, BeforeALevelIsReadByAll) {
  Userlevels::winLevel(12, 45000, 2, 0, 0, 0);
  EveryPlayer::look(game, {{"level_start_locked", [] { LevelDialogs::offerLevel(4, WAYS); }}});
  Framework::user().setLevel(30);
  give(3);
  EveryPlayer::look(game, {{"level_start", [] { LevelDialogs::offerLevel(12, WAYS); }},
                           {"level_start_hard", [] { LevelDialogs::offerLevel(20, WAYS); }}});
}

TEST_F(EveryDialog, AfterALevelIsReadByAll) {
  give(1);
  const auto win = [](int level, int stars) {
    return [=] { LevelDialogs::showWon({.level = level, .stars = stars, .score = 45000}, WAYS); };
  };
  EveryPlayer::look(game, {{"level_won", win(12, 3), 6},
                           {"level_won_hard", win(20, 1), 6},
                           {"level_lost", [] { LevelDialogs::showLost(12, WAYS); }},
                           {"level_quit", [] { LevelDialogs::askToQuit([] {}); }},
                           {"level_last", [] { LevelDialogs::showEndOfRoad(); }}});
  Framework::user().items().parse(Value::list({Value::map(
      {{"id", 9}, {"subcode", "unlimited_lives"}, {"dateExpired", Time::serverUnixTime() + 3600}})}));
  EveryPlayer::look(game, {{"level_quit_unlimited", [] { LevelDialogs::askToQuit([] {}); }}});
  Settings::FB_ENABLED() = true;
  EveryPlayer::look(game, {{"level_won_friends", win(12, 3), 6}});
}

TEST_F(EveryDialog, OfTheHouseIsReadByAll) {
  EveryPlayer::look(
      game,
      {{"house_message", [] { Message::showMessage("NOTHING_IS_SAVED"); }},
       {"house_error", [] { Message::showError("PURCHASE_FAILED_TRY_AGAIN"); }},
       {"house_pending", [] { Message::showMessage("PURCHASE_PENDING", "PURCHASE_PENDING_TITLE"); }},
       {"house_rejected", [] { Message::showError("PURCHASE_REJECTED", "PURCHASE_FAILED_TITLE"); }},
       {"house_question", [] { Message::showMessageYesNo("TEST_PAYMENT", "TEST_PAYMENT_TITLE", "", ""); }},
       {"house_connection", [] { Message::showConnectionProblem([] {}); }},
       {"house_support", [] { PopupManager::showPopup<MenuSupportSB>(std::make_shared<SupportLetter>()); }},
       {"house_privacy", [] { PopupManager::showPopup<MenuGDPRSB>(); }},
       {"house_like", [] { PopupManager::showPopup<LikePromo>(); }}});
}

TEST_F(EveryDialog, OfFriendsIsReadByAll) {
  Settings::setSetting("NETWORK", "fb");
  for (const char* name : {"Maximiliane-Charlotte", "Александра", "Zoë"}) {
    const auto user = std::make_shared<FwUser>();
    user->setExternalID(std::string(name) + "|fb");
    user->FirstName = name;
    user->isApp = name != std::string_view("Zoë");
    SocialNetwork::addUser(user->ExternalID(), user);
    SocialNetwork::FriendsIDs().push_back(user->ExternalID());
  }
  Friends::updateFriendsLists();
  Friends::friendsLoaded() = true;
  Settings::FB_ENABLED() = true;
  const auto load = [] {
    Friends::friendsLoaded() = false;
    PopupManager::showPopup<MenuAskLivesSB>();
  };
  const auto showAllFriends = [this] {
    Friends::friendsLoaded() = true;
    PopupManager::showPopup<MenuSendLivesSB>();
    game.seconds(0.5);
    const auto picker = std::dynamic_pointer_cast<MenuSendLivesSB>(PopupManager::current());
    picker->getDialogElement("tab_all")->setVisible(true);
  };
  EveryPlayer::look(
      game,
      {{"friends_send", [] { PopupManager::showPopup<MenuSendLivesSB>(); }},
       {"friends_ask", [] { PopupManager::showPopup<MenuAskLivesSB>(); }},
       {"friends_invite", [] { PopupManager::showPopup<MenuInviteFriendsSB>(); }},
       {"friends_loading", load},
       {"friends_tabs", showAllFriends},
       {"friends_news", [] { LevelDialogs::showWon({.level = 12, .stars = 3, .score = 45000}, WAYS); }, 6}});
}

// Over a board on which two teams play against each other.
TEST_F(EveryDialog, OfARunningLevelIsReadByAll) {
  ScreenPlayer player(*game.device);
  Framework::user().setLevel(30);
  EveryPlayer::look(
      game, {{"game_screen", [&] { player.begin(15); }, 0.9, [] { GameField::getInstance().hide(); }}});
  ASSERT_TRUE(player.begin(15));
  ASSERT_TRUE(player.waitForBoard());
  OutOfMoves level(*GameField::getInstance().scene());
  const auto offer = [&level](int time, int coins, const char* payer) {
    return [=, &level] {
      Framework::user().Money = coins;
      Framework::user().setPayerStatus(payer);
      PopupManager::showOverLevel<MenuOutMovesSB>(&level, MovesOffer::choose(time));
    };
  };
  const auto close = [] { PopupManager::onTop()->hide(); };
  EveryPlayer::look(
      game,
      {{"game_goal", [] { PopupManager::showOverLevel<MenuLevelInfoSB>(); }, 0.5, close},
       {"game_won", [] { PopupManager::showOverLevel<MenuInfoWonSB>(); }, 0.5, close},
       {"game_offer", offer(1, 1000, "not_payer"), 0.5, close},
       {"game_offer_third", offer(3, 1000, "not_payer"), 0.5, close},
       {"game_offer_extra", offer(1, 2, "not_payer"), 0.5, close},
       {"game_offer_cheaper", offer(1, 2, "payer"), 0.5, close},
       {"game_film",
        [] { PopupManager::showPopup<MenuTutorialSB>("tutorial_battery", "TUTORIAL_BATTERY_MOVIE"); }, 7}});
}

// Whatever the goal of a level is, it has its room in each dialog that names it.
TEST_F(EveryDialog, NamesEveryGoal) {
  const struct {
    const char *document, *field, *token;
  } places[] = {{"dialog_start_level", "MISSION_DESC", "target_mod_"},
                {"dialog_info_h", "description", "target_mod_"},
                {"dialog_info_won_h", "description", "level_complete_"},
                {"dialog_level_fail", "MISSION_DESC", "level_failed_description_"},
                {"dialog_out_moves_h", "TXT_DESC", "out_of_moves_description_"},
                {"dialog_out_moves_h", "TXT_DESC", "so_close_description_"}};
  for (const auto& language : EveryPlayer::languages()) {
    EveryPlayer::speak(language);
    for (const auto& [document, field, token] : places) {
      const auto dialog = Framework::stageStarling()->addChild(SBuilder::build(document));
      for (const auto type : LEVEL_TYPE_NAMES) {
        const std::string goal(type);
        const std::string forms = Locale::T("game_mode_target_" + goal);
        const auto words = Text::split(forms, "|");
        elementOf<TextField>(dialog, field)->setText(Locale::TEx(token + goal, 1021, words.back()));
        EveryPlayer::read(std::string(document) + ", " + language);
      }
      dialog->removeFromParent(true);
    }
  }
}

// The clown's panel grows with what she has to say.
TEST_F(EveryDialog, OfTheTutorialIsReadByAll) {
  const auto show = [](const TutorialStep& step) {
    const auto panel = Framework::stageStarling()->addChild(std::make_shared<TutorialPanelSB>(step, [] {}));
    const Point place = panel->placeBeside({}, Settings::SCENE_WIDTH(), Settings::SCENE_HEIGHT());
    panel->setPosition(place.x, place.y);
    return panel;
  };
  for (const auto& language : EveryPlayer::languages()) {
    EveryPlayer::speak(language);
    for (int level = 1; level <= TutorialConfig::maxLevel(); ++level)
      for (int move = 0; move < 3; ++move)
        for (const auto* step : TutorialConfig::getFieldSteps(level, move)) {
          const auto panel = show(*step);
          EveryPlayer::read("tutorial of level " + std::to_string(level));
          panel->removeFromParent(true);
        }
  }
  std::shared_ptr<Node> panel;
  const TutorialStep* const step = TutorialConfig::getFieldSteps(5, 0).front();
  EveryPlayer::look(
      game, {{"tutorial", [&] { panel = show(*step); }, 0.2, [&] { panel->removeFromParent(true); }}});
}

// The panels round the map, and the coins that take the place of the lives while a shop is open.
TEST_F(EveryDialog, OfTheMapIsReadByAll) {
  GameFacade::initialize();
  DepositsList::init();
  Settings::setSetting("NETWORK", "fb");
  UIContainerSB* const panels[] = {&MapLivesPanelSB::getInstance(), &MapCoinsPanelSB::getInstance(),
                                   &ButtonSettingsSB::getInstance()};
  const auto show = [&](std::string_view state) {
    GameFacade::model()->setState(state);
    for (auto* panel : panels)
      panel->show();
  };
  const auto hide = [&] {
    PopupManager::hideAllPopups();
    for (auto* panel : panels)
      panel->hide();
  };
  const auto openMenu = [&] {
    const auto key = ButtonSettingsSB::getInstance().getDialogElement("btn_open_settings");
    const auto place =
        game.device->gameLayer()->toWindow(key->boundsIn(*Framework::stageStarling()).center());
    for (const auto kind : {PointerInput::Kind::DOWN, PointerInput::Kind::UP}) {
      game.device->touches().push({.kind = kind, .position = place});
      game.turns(1);
    }
  };
  const auto openShop = [&] {
    show(GameState::LOBBY);
    Shops::showBoosters("gb_pick");
    game.seconds(0.5);
    EXPECT_FALSE(panels[0]->getDialogElement("life")->isVisible());
  };
  EveryPlayer::look(game, {{"map_menu",
                            [&] {
                              show(GameState::LOBBY);
                              openMenu();
                            },
                            1, hide},
                           {"map_level_menu",
                            [&] {
                              show(GameState::GAME);
                              openMenu();
                            },
                            1, hide},
                           {"map_shop", openShop, 0, hide}});
  show(GameState::LOBBY);
  EXPECT_TRUE(panels[0]->getDialogElement("life")->isVisible());
}

}  // namespace
}  // namespace ravelo
