#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iterator>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "BadServer.h"
#include "HeadlessGame.h"
#include "account/PlainLevel.h"
#include "account/facade/RodarAdadodUvidere.h"
#include "account/levels/Userlevels.h"
#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "app/MobileShell.h"
#include "base/Json.h"
#include "base/StringUtils.h"
#include "board/boosters/BoosterManager.h"
#include "board/scene/BubbleMain.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/GameFacade.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/device/MobileSetup.h"
#include "engine/events/GameState.h"
#include "engine/level/GameModelConfig.h"
#include "engine/level/LocationList.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/start/Message.h"
#include "engine/transport/Http.h"
#include "match3/actions/ActionAnimator.h"
#include "match3/board/FieldModel.h"
#include "match3/bots/Bots.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelInfo.h"
#include "match3/modes/GameModeBase.h"
#include "match3/random/SeededRand.h"
#include "match3/turn/EndGameController.h"
#include "match3/turn/Match3Logic.h"
#include "platform/controls/Button.h"
#include "platform/controls/TextInput.h"
#include "platform/device/Happens.h"
#include "platform/input/Keyboard.h"
#include "screens/game/GameField.h"
#include "screens/game/MenuOutMovesSB.h"
#include "screens/map/MapContainer.h"
#include "screens/settings/ButtonSettingsSB.h"
#include "screens/support/SupportDialogs.h"
#include "server/GameClient.h"
#include "ui/assets/AssetsPacksManager.h"
#include "ui/dialogs/PopupManager.h"
#include "ui/sound/SoundLevels.h"

namespace ravelo {

namespace {

using Manner = BadServer::Manner;

// A whole game on a device without a screen, and the real server behind one that misbehaves when asked to.
class StartUpTest : public testing::Test {
 protected:
  StartUpTest() { std::filesystem::remove_all(folder); }
  ~StartUpTest() override {
    game.reset();
    std::filesystem::remove_all(folder);
  }

  void launch(std::chrono::milliseconds patience = std::chrono::seconds(30)) {
    game.reset();
    game = std::make_unique<HeadlessGame>(folder, server.address(), patience);
  }

  testing::AssertionResult happens(const std::function<bool()>& condition) {
    return game->happens(condition);
  }
  testing::AssertionResult isReady() {
    return happens([] { return Framework::applicationIsReady(); });
  }

  // Waits for a box, and reads it. A level's goal card closes by itself.
  std::string nextBox() {
    std::string box;
    EXPECT_TRUE(happens([&box] {
      box = HeadlessGame::openBox();
      return !box.empty() && box != "MenuLevelInfoSB";
    }));
    return box;
  }

  static int coins() { return static_cast<int>(Framework::user().Money()); }

  // Takes the place of the level that has begun by itself, without pictures. The server knows no difference.
  static Match3Logic& beginLevel() {
    GameField::getInstance().hide();
    const int number = Framework::user().Level();
    Framework::user().setLastLevel(number);
    return beginPlainLevel(number);
  }
  // To its end, by the hints.
  static void playLevel(Match3Logic& level) {
    SeededRand random(1);
    while (!level.endGame().isGameFinished()) {
      const auto move = Bots::followHint(level, random);
      ASSERT_TRUE(move);
      level.makeSwap(*level.field().getCell(move->moveFrom)->item,
                     *level.field().getCell(move->moveTo)->item);
    }
  }

  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("ravelo_start_" + std::to_string(getpid()));
  ServerProgram realServer;
  BadServer server{realServer};
  std::unique_ptr<HeadlessGame> game;
};

std::string noConnection() {
  return HeadlessGame::textsOf(
      {"DONT_CONNECT_TO_FACEBOOK_TITLE", "DONT_CONNECT_TO_FACEBOOK_DESCRIPTION", "BUTTON_TRY_AGAIN"});
}

struct BadServerCase {
  Manner manner;
  const char* name;
  friend std::ostream& operator<<(std::ostream& out, const BadServerCase& shown) { return out << shown.name; }
};

// One game from its launch to its second level, and a server that fails in one way whenever it can.
class BadServers : public StartUpTest, public testing::WithParamInterface<BadServerCase> {
 protected:
  const Manner manner = GetParam().manner;

  // The player reads what is wrong, and presses the button once the server is back, or bad at the next thing.
  void readAndTryAgain(std::string_view nextBadRequest = {}) {
    if (manner == Manner::IS_SLOW) {
      ASSERT_TRUE(happens([this] { return server.badAnswers() > 0; }));
      return server.misbehave(manner, nextBadRequest);
    }
    EXPECT_EQ(nextBox(), noConnection());
    server.misbehave(manner, nextBadRequest);
    game->pressButton();
  }
};

TEST_P(BadServers, AreToldToThePlayerAndHarmNothing) {
  server.misbehave(manner, "loadUserAuthData=true");
  launch(manner == Manner::SAYS_NOTHING ? std::chrono::seconds(4) : std::chrono::seconds(30));
  readAndTryAgain("&ak=");
  if (manner == Manner::SENDS_OTHER) {  // for the game server whatever can be read is an answer
    readAndTryAgain();
    ASSERT_TRUE(isReady());
    return;
  }
  readAndTryAgain("action=auth");
  readAndTryAgain("action=new_game");
  ASSERT_TRUE(isReady());
  EXPECT_EQ(coins(), 30);

  auto& level = beginLevel();
  readAndTryAgain("action=buy_product_by_coins");

  std::vector<Purchase> answers;
  const int moves = level.gameMode().movesLeft();
  RodarAdadodUvidere::instance().buyPackItem("prefail_pack_extra", "",
                                             [&](Purchase result) { answers.push_back(result); });
  readAndTryAgain("action=end_game");
  ASSERT_TRUE(happens([&] { return !answers.empty(); }));
  EXPECT_EQ(answers, std::vector{Purchase::BOUGHT});
  EXPECT_EQ(level.gameMode().movesLeft(), moves + 5);

  playLevel(level);
  ASSERT_TRUE(level.gameMode().isWin());
  RodarAdadodUvidere::instance().endGame(1, level.gameMode().score(), level.gameMode().stars(), 1, false);
  EXPECT_EQ(Framework::user().Level(), 2);
  readAndTryAgain();

  // What the server knows, as the next start shows it.
  ASSERT_TRUE(happens([] { return !Http::waitingSyncRequests(); }));
  launch();
  ASSERT_TRUE(isReady());
  EXPECT_EQ(Framework::user().Level(), 2);
  EXPECT_EQ(Framework::user().Life(), 5);
  EXPECT_EQ(coins(), 30 - 4);
}

constexpr BadServerCase MANNERS[] = {{Manner::HANGS_UP, "HangsUp"},
                                     {Manner::SAYS_NOTHING, "SaysNothing"},
                                     {Manner::IS_SLOW, "IsSlow"},
                                     {Manner::LOSES_ANSWER, "LosesAnswer"},
                                     {Manner::CUTS_ANSWER, "CutsAnswer"},
                                     {Manner::SENDS_HALF, "SendsHalf"},
                                     {Manner::SENDS_NOTHING, "SendsNothing"},
                                     {Manner::FAILS, "Fails"},
                                     {Manner::SENDS_GARBAGE, "SendsGarbage"},
                                     {Manner::SENDS_WEB_PAGE, "SendsWebPage"},
                                     {Manner::SENDS_OTHER, "SendsOther"}};
INSTANTIATE_TEST_SUITE_P(All, BadServers, testing::ValuesIn(MANNERS),
                         [](const auto& test) { return test.param.name; });

TEST_F(StartUpTest, TheBackKeyDoesntEndTheGameWhileItLoads) {
  launch();
  EXPECT_FALSE(game->device->keyboard().press({.keyCode = Key::BACK}));
}

TEST_F(StartUpTest, WhatGoesWrongWithTheFirstAnswerCanBeTriedAgain) {
  const auto device = Device::headless(folder);
  device->resize(1280, 720);
  const ravelo::Run run(*device);
  int starts = 0;
  MobileShell shell(server.address());
  shell.begin([&starts] {
    if (++starts == 1) throw std::runtime_error("a bug");
  });
  ASSERT_TRUE(ravelo::happens(*device, [] { return !HeadlessGame::openBox().empty(); }));
  const auto text = [](const char* key) { return MobileSetup::hardcodedToken(key, "en"); };
  EXPECT_EQ(HeadlessGame::openBox(),
            text("message") + " / " + text("connection_problem") + " / " + text("try_again"));
  for (int turn = 0; turn < TouchRouter::SIGHT; ++turn)
    device->turn();
  device->keyboard().press({.keyCode = Key::ENTER});
  EXPECT_TRUE(ravelo::happens(*device, [&starts] { return starts == 2; }));
}

TEST_F(StartUpTest, WhoCantStartReadsWhyInHisLanguage) {
  const auto device = Device::headless(folder);
  device->resize(1280, 720);
  const ravelo::Run run(*device);
  CapabilitiesFW::capabilities().languages = {"de-DE"};
  MobileShell shell;
  shell.refuse("game_is_older");
  EXPECT_NE(HeadlessGame::openBox().find(MobileSetup::hardcodedToken("game_is_older", "de")),
            std::string::npos);
}

// Errors while the first answer is taken over, and the second.
TEST_F(StartUpTest, EachStepOfTheStartCanBeTriedAgain) {
  launch();
  int answers = 0, starts = 0;
  struct : Lifetime {
  } owner;
  Framework::addEventListener(Settings::EVENT_SETTINGS_LOADED, owner.listener([&](const Event&) {
    if (++answers % 2) throw std::runtime_error("a bug");
  }));
  Debug::setOutput([&](std::string_view line) {
    if (line.find("Client timezone") != line.npos && ++starts == 1) throw std::runtime_error("another bug");
  });
  int boxes = 0;
  ASSERT_TRUE(happens([&] {
    if (!Framework::applicationIsReady() && !HeadlessGame::openBox().empty()) game->pressButton(), ++boxes;
    return Framework::applicationIsReady();
  }));
  Debug::setOutput({});
  EXPECT_EQ(starts, 2);
  EXPECT_EQ(boxes, 4);
}

TEST_F(StartUpTest, APlayerWhoIsForgottenIsTold) {
  namespace fs = std::filesystem;
  const auto file = realServer.playersFile();
  const struct {
    const char* text;
    std::function<void()> spoil;
  } cases[] = {
      {"PROGRESS_IS_DAMAGED", [&] { std::ofstream(file) << "no players"; }},
      {"NOTHING_IS_SAVED", [&] { fs::remove_all(file), fs::create_directory(file); }},
      {"NOTHING_IS_SAVED",
       [&] { fs::remove_all(file), fs::remove_all(folder), std::ofstream(folder) << "no folder"; }},
  };
  for (const auto& [text, spoil] : cases) {
    realServer.close();
    game.reset();
    spoil();
    realServer.start();
    launch();
    const auto box = nextBox();
    EXPECT_EQ(box, HeadlessGame::textsOf({"MESSAGE", text, "OK"}));
    game->pressButton();
    EXPECT_NE(HeadlessGame::openBox(), box);
  }
}

TEST_F(StartUpTest, AnyAccountLeavesALevelToPlay) {
  const std::string many(1'000'000, '9');
  const char* const accounts[] = {
      "[]",
      R"({"Level": null, "Money": {}, "Lives": [], "items": 5, "UserLevels": "none", "soundLevel": "{"})",
      R"({"UserLevels": {"1": {"repeat": 2147483647, "so_close": 2147483647, "used_boosters": "NaN"}}})",
      R"({"Level": -3, "Lives": -1, "Money": -1e300, "LifeTime": 1e300, "items": [null, 1, {"id": "x"}]})",
      R"({"Level": 1e9, "Lives": 1e9, "UserLevels": {"1": 7, "999999999": {}, "x": []}, "wheel": "round"})",
      R"({"Level": "NaN", "userNotifications": [1, {"code": 50, "params": "0|"}, {"code": 21}], "BonusPost": []})",
  };
  for (const std::string account : accounts) {
    const Value invented = Json::parse(account);
    ASSERT_FALSE(invented.isMissing()) << account;
    server.invent(invented);
    launch();
    ASSERT_TRUE(isReady()) << account;
    playLevel(beginLevel());
    EXPECT_EQ(server.reports(), "") << account;
  }
  server.invent(Value::map({{"Level", many}, {"Money", many}, {"FirstName", many}, {"items", many}}));
  launch();
  ASSERT_TRUE(isReady());
  playLevel(beginLevel());
}

TEST_F(StartUpTest, ALostLevelBeginsAgainAndAWonOneLeadsToTheMap) {
  launch();
  const struct {
    EndGameType end;
    std::string dialogs;
    std::string_view next;
    int level;
  } cases[] = {
      {EndGameType::END_GAME_NO_POSSIBLES, "MenuLoseGameSB ", GameState::GAME, 1},
      {EndGameType::END_GAME_SURRENDER, "MenuLoseGameSB ", GameState::GAME, 1},
      {EndGameType::END_GAME_WIN, "MenuInfoWonSB MenuLevelWonSB ", GameState::LOBBY, 2},
  };
  for (const auto& [end, dialogs, next, level] : cases) {
    ASSERT_TRUE(happens([] { return GameModelConfig::isLoaded(); }));
    GameModelConfig::logic()->endGame().endGame(end);
    std::string seen;  // each of them is left by its main button
    ASSERT_TRUE(happens([&] {
      if (const auto box = HeadlessGame::openBox(); !box.empty()) {
        if (box != "MenuLevelInfoSB" && !seen.ends_with(box + " ")) seen += box + " ";
        game->pressButton();
      }
      return !GameModelConfig::isLoaded() || !GameModelConfig::logic()->endGame().isGameFinished();
    })) << seen;
    EXPECT_EQ(seen, dialogs);
    EXPECT_EQ(GameFacade::model()->state(), next);
    EXPECT_EQ(AssetsPacksManager::hasPackIsLoaded("ingame"), next == GameState::GAME);
    EXPECT_EQ(Framework::user().Level(), level);
  }
}

// The device remembers the world that was seen last; the server may know better.
TEST_F(StartUpTest, WhoeverComesBackFindsTheMap) {
  for (const int level : {1, 400, 30, 1}) {
    server.invent(Value::map({{"Level", level}, {"Lives", 0}, {"LifeTime", std::time(nullptr)}}));
    launch();
    ASSERT_TRUE(isReady());
    const int last = std::min(level, LocationList::getInstance().maxLevel());
    ASSERT_TRUE(happens([&] { return MapContainer::getInstance().getRoadPoint(last) != nullptr; }));
    EXPECT_FALSE(GameModelConfig::isLoaded());
  }
}

TEST_F(StartUpTest, EveryPurchaseEndsOnce) {
  launch();
  ASSERT_TRUE(isReady());
  beginLevel();
  const struct {
    const char* pack;
    Purchase result;
    int coinsLeft, moves;
  } cases[] = {
      {"prefail_pack_1", Purchase::BOUGHT, 16, 5},  // moves and specials
      {"no such pack", Purchase::REFUSED, 16, 0},
      {"gb_pick_pack_0", Purchase::REFUSED, 16, 0},  // the server has reasons
      {"prefail_pack_2", Purchase::TOO_FEW_COINS, 16, 0},
      {"prefail_pack_extra", Purchase::BOUGHT, 12, 5},
  };
  for (const auto& [pack, result, coinsLeft, moves] : cases) {
    SCOPED_TRACE(pack);
    const int movesBefore = GameModelConfig::gameMode()->movesLeft();
    std::vector<Purchase> answers;
    RodarAdadodUvidere::instance().buyPackItem(pack, "", [&](Purchase end) { answers.push_back(end); });
    ASSERT_TRUE(happens([&] { return !answers.empty(); }));
    game->turns(20);
    EXPECT_EQ(answers, std::vector{result});
    EXPECT_EQ(coins(), coinsLeft);
    EXPECT_EQ(GameModelConfig::gameMode()->movesLeft(), movesBefore + moves);
  }
}

// The key of the menu is free again after a while, even while the board waits for a booster's target.
TEST_F(StartUpTest, ABoosterInHandIsPutAwayWhenTheMenuOpens) {
  launch();
  ASSERT_TRUE(isReady());
  const auto scene = [] { return GameField::getInstance().scene(); };
  ASSERT_TRUE(happens([&] { return scene() && scene()->weCanMove(); }));
  Framework::user().items().parse(
      Value::list({Value::map({{"id", 1}, {"subcode", "gb_pick"}, {"amount", 2}})}));
  const BoosterManager& boosters = scene()->boosters();
  scene()->boosters().onBoosterTouch("gb_pick");
  ASSERT_TRUE(boosters.activeBooster());
  const auto key = ButtonSettingsSB::getInstance().getDialogElement("btn_open_settings");
  ASSERT_TRUE(happens([&] { return key->isTouchable(); }));
  key->dispatchEventWith(Button::TRIGGERED);
  EXPECT_FALSE(boosters.activeBooster());
}

// Moves are bought, with a lost answer too, refused, and nobody's any more: coins are always the server's.
TEST_F(StartUpTest, WithoutMovesALevelGoesOnOrEnds) {
  launch();
  ASSERT_TRUE(isReady());
  ASSERT_TRUE(happens([] { return GameModelConfig::isLoaded() && !Http::waitingSyncRequests(); }));
  auto& level = *GameModelConfig::logic();
  const auto isOffered = [] {
    return std::dynamic_pointer_cast<MenuOutMovesSB>(PopupManager::onTop()) != nullptr;
  };
  const auto runOut = [&] {
    level.gameMode().setMoves(0);
    level.endGame().endGame(EndGameType::END_GAME_LOSE_MOVE);
    return happens(isOffered);
  };
  const auto buy = [this] {
    ASSERT_TRUE(happens([this] { return game->tap("BTN_BUY") || game->tap("BTN_BUY_OFFER"); }));
  };
  const auto goesOn = [&] {
    return happens([&] { return !level.endGame().isGameFinished() && level.gameMode().movesLeft() == 5; });
  };

  ASSERT_TRUE(runOut());
  buy();
  ASSERT_TRUE(goesOn());
  EXPECT_EQ(coins(), 21);

  ASSERT_TRUE(runOut());
  server.misbehave(Manner::LOSES_ANSWER, "action=buy_product");
  buy();
  EXPECT_EQ(nextBox(), noConnection());
  server.behave();
  game->pressButton();
  ASSERT_TRUE(goesOn());
  EXPECT_EQ(coins(), 12);

  ASSERT_TRUE(runOut());
  realServer.edit("UPDATE players SET coins = 1");  // spent on another device
  buy();
  EXPECT_EQ(nextBox(), HeadlessGame::textsOf({"PURCHASE_FAILED_TITLE", "PURCHASE_REFUSED", "OK"}));
  game->pressButton();
  ASSERT_TRUE(happens(isOffered));
  EXPECT_TRUE(level.endGame().isGameFinished());
  EXPECT_EQ(level.gameMode().movesLeft(), 0);
  elementOf<Container>(std::static_pointer_cast<MenuOutMovesSB>(PopupManager::onTop())->MC(), "BTN_CLOSE")
      ->dispatchEventWith(Button::TRIGGERED);
  EXPECT_EQ(nextBox(), "MenuLoseGameSB");
}

TEST_F(StartUpTest, AReportThatTheServerNeverTakesHoldsUpNobody) {
  launch();
  ASSERT_TRUE(isReady());
  ASSERT_TRUE(happens([] { return !Http::waitingSyncRequests(); }));
  server.misbehave(Manner::FAILS, "action=end_game");
  GameModelConfig::logic()->endGame().endGame(EndGameType::END_GAME_WIN);

  // The player presses whatever button there is, until he reads what became of his result.
  const auto notCounted = HeadlessGame::textsOf({"OOPS", "LEVEL_NOT_COUNTED", "OK"});
  int failures = 0;
  ASSERT_TRUE(happens([&] {
    const auto box = HeadlessGame::openBox();
    if (box == notCounted) return true;
    failures += box == noConnection();
    if (!box.empty()) game->pressButton();
    return false;
  }));
  EXPECT_EQ(failures, 3);
  game->pressButton();
  ASSERT_TRUE(happens([] { return !Http::waitingSyncRequests(); }));
  EXPECT_EQ(Framework::user().Level(), 1) << "the server's word counts";
  EXPECT_TRUE(happens([] { return !Framework::user().lastLevelwasWon(); }));
}

// Others get through, so it isn't the connection.
TEST_F(StartUpTest, ARequestThatNeverArrivesHoldsUpNobody) {
  launch();
  ASSERT_TRUE(isReady());
  server.misbehave(Manner::HANGS_UP, "action=changeSoundLevel");
  auto& application = CommonVariables::MainApp();
  application.updateUserData();  // the answer still says that the game is loud
  SoundLevels::change(0, 0);
  bool isAnswered = false;
  application.callLobby("info_wheel", {}, [&](const Value&) { isAnswered = true; });
  int failures = 0;
  ASSERT_TRUE(happens([&] {
    if (HeadlessGame::openBox() == noConnection()) game->pressButton(), ++failures;
    return isAnswered;
  }));
  EXPECT_EQ(failures, 5);
  EXPECT_EQ(Framework::user().soundLevel(), 0);
  EXPECT_FALSE(
      ButtonSettingsSB::getInstance().getDialogElement("layoutGroup|soundsGroup|btn_sound|on")->isVisible());
}

TEST_F(StartUpTest, AFullDeviceIsCalledSo) {
  game = std::make_unique<HeadlessGame>(folder, realServer.address());
  ASSERT_TRUE(isReady());
  ASSERT_TRUE(happens([] { return !Http::waitingSyncRequests(); }));
  realServer.fillDisk();
  SoundLevels::change(0, 0);
  EXPECT_EQ(nextBox(), HeadlessGame::textsOf({"ERROR", "DEVICE_IS_FULL", "BUTTON_TRY_AGAIN"}));
  realServer.fillDisk(false);
  game->pressButton();
  EXPECT_TRUE(happens([] { return !Http::waitingSyncRequests(); }));
}

TEST_F(StartUpTest, ALinkCanBringParameters) {
  launch();
  const std::pair<const char*, const char*> links[] = {
      {"ravelo://play?run_level=5&ads=a%20b", R"({"run_level":"5","ads":"a b"})"},
      {"ravelo://play", ""},
      {"ravelo://play?a=1?b=2", ""},
      {"ravelo://play?nonsense", ""},
  };
  for (const auto& [link, parameters] : links) {
    Settings::FLASHVARS().erase("additional_data");
    game->device->invoke({link});
    EXPECT_EQ(StringUtils::B64Decode(Settings::FLASHVARS()["additional_data"].toText()), parameters) << link;
  }
}

// Whatever happens on its way, nobody writes it twice.
TEST_F(StartUpTest, ALetterReachesTheSupport) {
  launch();
  ASSERT_TRUE(isReady());
  const auto noConnectionBox = noConnection();
  const auto reads = [this](std::initializer_list<std::string_view> tokens) {
    const auto text = HeadlessGame::textsOf(tokens);
    return happens([&] { return HeadlessGame::openBox() == text; });
  };
  const auto paper = [] {
    const auto dialog = std::dynamic_pointer_cast<MenuSupportSB>(PopupManager::current());
    return dialog ? dialog->getDialogElement<TextInput>("text_area_message") : nullptr;
  };
  const auto request = PopupManager::showPopup<MenuSupportSB>(std::make_shared<SupportLetter>());
  ASSERT_TRUE(paper());
  paper()->focus();
  game->device->keyboard().enterText("My pig is gone");

  constexpr const char* LETTER = "p=eJ";
  server.misbehave(Manner::HANGS_UP, LETTER);
  PopupManager::current()->onDefault();
  for (int tries = 1; tries < 3; ++tries) {
    ASSERT_TRUE(
        happens([&] { return server.badAnswers() == tries && HeadlessGame::openBox() == noConnectionBox; }));
    game->pressButton();
  }
  ASSERT_TRUE(reads({"ERROR", "REQUEST_ERROR_DESCRIPTION", "OK"}));
  game->pressButton();
  ASSERT_TRUE(happens([&] { return paper() != nullptr; }));
  EXPECT_EQ(paper()->text(), "My pig is gone");

  server.misbehave(Manner::SENDS_NOTHING, LETTER);
  PopupManager::current()->onDefault();
  ASSERT_TRUE(reads({"ERROR", "REQUEST_ERROR_DESCRIPTION", "OK"}));
  game->pressButton();
  ASSERT_TRUE(happens([&] { return paper() != nullptr; }));
  EXPECT_EQ(paper()->text(), "My pig is gone");

  server.misbehave(Manner::SENDS_WEB_PAGE, LETTER);
  PopupManager::current()->onDefault();
  ASSERT_TRUE(
      reads({"DONT_CONNECT_TO_FACEBOOK_TITLE", "DONT_CONNECT_TO_FACEBOOK_DESCRIPTION", "BUTTON_TRY_AGAIN"}));
  server.behave();
  game->pressButton();
  ASSERT_TRUE(reads({"SUPPORT_INFO_TITLE", "SUPPORT_INFO_DESCRIPTION", "OK"}));
  game->pressButton();
  EXPECT_TRUE(happens([&] { return request.isOver(); }));
}

TEST_F(StartUpTest, ThePlayersKeyStaysOutOfFilesLogsAndReports) {
  launch();
  ASSERT_TRUE(isReady());
  auto& level = beginLevel();
  auto& facade = RodarAdadodUvidere::instance();
  facade.buyPackItem("prefail_pack_extra", "", [](Purchase) {});
  facade.buyPackItem("prefail_pack_0", "", [](Purchase) { throw std::runtime_error("a bug"); });
  playLevel(level);
  facade.endGame(1, level.gameMode().score(), 3, 1, false);
  Debug::log(Settings::USER_AUTH_DATA(), Settings::getSettings());
  ASSERT_TRUE(happens([this] { return !Http::waitingSyncRequests() && !server.reports().empty(); }));

  const auto key = Framework::user().AuthKey();
  ASSERT_GE(key.size(), 32U);
  EXPECT_EQ(Debug::getAllLog().find(key), std::string::npos);
  EXPECT_NE(server.reports().find("a%20bug"), std::string::npos) << server.reports();
  EXPECT_EQ(server.reports().find(key), std::string::npos);
  game.reset();
  int files = 0;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
    if (!entry.is_regular_file()) continue;
    std::ifstream file(entry.path(), std::ios::binary);
    const std::string content(std::istreambuf_iterator<char>(file), {});
    EXPECT_EQ(content.find(key), content.npos) << entry.path();
    ++files;
  }
  EXPECT_GT(files, 4);
}

}  // namespace

}  // namespace ravelo
