#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <string>

#include "account/billing/DepositsList.h"
#include "base/Json.h"
#include "engine/core/Framework.h"
#include "engine/core/GameFacade.h"
#include "engine/events/GameState.h"
#include "engine/log/Debug.h"
#include "match3/actions/ActionAnimator.h"
#include "match3/level/LevelConfig.h"
#include "match3/log/MovesLog.h"
#include "match3/modes/GameModeBase.h"
#include "platform/display/TouchRouter.h"
#include "platform/time/FrameClock.h"
#include "screens/ScreenPlayer.h"
#include "screens/admin/CheatPanel.h"
#include "screens/admin/DebugKeys.h"
#include "screens/admin/MovesLogPanel.h"
#include "screens/admin/ParseLevel.h"
#include "screens/admin/SmallPanels.h"
#include "ui/ScreenRun.h"

namespace ravelo {
namespace {

// An administrator in the middle of the first level.
class AdminTest : public testing::Test {
 protected:
  AdminTest() {
    ScreenRun::addPacks({"ingame", "dialogs"});
    Framework::user().Admin = 1;
    Message::setDialogs([this](const Message::Content& content, const auto& onOk, const auto&) {
      told.push_back(content.message);
      if (onOk) frames().delayCall(1, onOk);
      return true;
    });
    EXPECT_TRUE(player.begin(1));
    EXPECT_TRUE(player.waitForBoard());
    GameFacade::model()->setState(GameState::GAME);
  }

  // All that lies on the board, and what it was worth.
  static std::string board() {
    const Match3Logic& level = *GameModelConfig::logic();
    std::string text = std::to_string(level.gameMode().score()) + ":";
    for (const CellModel& cell : level.field().cells())
      text += cell.item ? std::string(nameOf(cell.item->color)).append(nameOf(cell.item->type)) + " " : "- ";
    return text;
  }

  ScreenRun run;
  struct Facade {
    Facade() { GameFacade::initialize(); }
  } facade;
  ScreenPlayer player{*run.device};
  std::vector<std::string> told;  // in boxes
};

TEST_F(AdminTest, NobodyElseGetsThePanel) {
  const int nodes = Framework::stage().childCount();
  Framework::user().Admin = 0;
  CheatPanel::offer();
  EXPECT_EQ(Framework::stage().childCount(), nodes);
  Framework::user().Admin = 1;
  CheatPanel::offer();
  EXPECT_GT(Framework::stage().childCount(), nodes);

  // Opened, with all its panels.
  auto& touches = run.device->touches();
  for (const auto kind : {PointerInput::Kind::DOWN, PointerInput::Kind::UP}) {
    touches.push({.kind = kind, .position = {1080, 15}});
    run.turns(1);
  }
  RandomSeedPanel::getInstance().show();
  MovesLogPanel::getInstance().show();
  PlayerPanel::getInstance().show();
  run.turns(2);
  run.look("admin_panel");
}

TEST_F(AdminTest, ALevelDrawnInAFileIsPlayed) {
  const std::string drawing = R"({
    "levelType": "collector", "movesLimit": 7, "starPoints": [100, 200, 300], "numberOfColors": 5,
    "collectorTargets": [{"code": "red", "count": 5}], "board": [".....", ".....", ".....", "....."]})";
  const std::pair<const char*, const char*> rubbish[] = {
      {"GET / HTTP/1.1\r\n\r\n", "This is no JSON"},
      {"[]", "This is no level"},
      {"{\"board\": [\"?\"]}", "This level can't be read"},
      {"{\"tileMap\": 5}", "The level cannot be played"},
  };
  for (const auto& [text, why] : rubbish) {
    CheatPanel::getInstance().startLevelFromLC(text);
    run.turns(2);
    EXPECT_THAT(told.back(), testing::HasSubstr(why));
    EXPECT_THAT(Debug::getAllLog(), testing::HasSubstr("uncaught: " + std::string(why)));
  }
  EXPECT_EQ(GameFacade::model()->state(), GameState::GAME);  // nothing has happened

  CheatPanel::getInstance().startLevelFromLC("\xEF\xBB\xBF" + drawing);  // as some editors write it
  const auto isThere = [] { return GameModelConfig::isLoaded() && GameModelConfig::sizeY() == 4; };
  ASSERT_TRUE(run.happens(isThere));
  EXPECT_TRUE(GameModelConfig::isTestLevel());
  EXPECT_EQ(GameModelConfig::gameMode()->movesLeft(), 7);
  run.seconds(2);
  run.look("admin_level");
}

TEST_F(AdminTest, KeysOpenWhatHelpsToFindFaults) {
  const auto press = [](const KeyEvent& key) {
    Run::device().keyboard().press(key);
    Run::device().keyboard().release(key);
  };
  CheatPanel::offer();
  press({.keyCode = '1', .ctrlKey = true});
  EXPECT_FALSE(CheatPanel::getInstance().isShow());
  press({.keyCode = '1', .ctrlKey = true});
  EXPECT_TRUE(CheatPanel::getInstance().isShow());
  press({.keyCode = Key::BACKQUOTE, .ctrlKey = true});
  EXPECT_TRUE(StatisticsPanel::getInstance().isShow());
  run.seconds(2);
  run.look("admin_figures");

  int calls = 0;
  DebugKeys::addSercertKeyEvent([&] { ++calls; });
  for (const bool isWhole : {false, true}) {
    for (int i = 0; i < 3; ++i)
      press({.keyCode = Key::BACKQUOTE, .shiftKey = true});
    if (!isWhole) press({.keyCode = 'A'});
    press({.keyCode = Key::BACKQUOTE, .shiftKey = true});
    EXPECT_EQ(calls, int{isWhole});
    press({.keyCode = 'A'});
  }
}

TEST_F(AdminTest, AGameIsPlayedAgainFromItsLog) {
  MovesLog& log = GameModelConfig::movesLog();
  const auto moves = [&] { return log.levelLog()["actions"].size(); };
  while (moves() < 5)
    player.playOn();
  ASSERT_TRUE(run.happens([] { return !ScreenPlayer::isPlaying(); }));
  const std::string played = board();

  MovesLogPanel::getInstance().setText(Json::write(log.log()));
  MovesLogPanel::getInstance().run();
  ASSERT_TRUE(run.happens([&] {
    if (const auto card = PopupManager::onTop()) card->onBack();
    return GameModelConfig::isTestLevel() && !log.hasNextActionInRunLog() && moves() == 5 &&
           !ScreenPlayer::isPlaying();
  }));
  EXPECT_EQ(board(), played);
}

// Logs come as a whole, as a list and alone; some name a level that is known nowhere.
TEST_F(AdminTest, ALogIsPlayedOnTheLevelOnTheScreen) {
  const int rows = GameModelConfig::sizeY();
  MovesLogPanel& panel = MovesLogPanel::getInstance();
  panel.setText(R"([{"level": 999999, "randomSeed": 5, "actions": []}])");
  panel.run();
  run.turns(2);
  EXPECT_EQ(told.back(), "This is no level that can be played");
  panel.setCurrentLevel(true);
  panel.run();
  ASSERT_TRUE(run.happens([] { return GameModelConfig::isTestLevel() && GameModelConfig::isLoaded(); }));
  EXPECT_EQ(GameModelConfig::sizeY(), rows);
  EXPECT_EQ(GameModelConfig::levelConfig()->randomSeed, 5U);
  EXPECT_TRUE(PlayerPanel::getInstance().isShow());
}

TEST_F(AdminTest, MoreMovesCostNothingInALevelThatIsTriedOut) {
  DepositsList::saveDepositsList(
      Json::parse(Folder(SOURCE_DIR "/content/data").read("products.json").value_or("")));
  GameModelConfig::isTestLevel() = true;
  const int coins = Framework::user().Money(), moves = GameModelConfig::gameMode()->movesLeft();
  GameModelConfig::logic()->endGame().endGame(EndGameType::END_GAME_LOSE_MOVE);
  run.seconds(4);
  const auto offer = std::dynamic_pointer_cast<MenuOutMovesSB>(PopupManager::onTop());
  ASSERT_TRUE(offer);
  EXPECT_EQ(elementOf<TextField>(offer->MC(), "BTN_BUY|price|TXT_BUY")->text(), "0");
  const Point key =
      elementOf<Container>(offer->MC(), "BTN_BUY")->boundsIn(*Framework::stageStarling()).center();
  for (const auto kind : {PointerInput::Kind::DOWN, PointerInput::Kind::UP}) {
    run.device->touches().push({.kind = kind, .position = key});
    run.turns(1);
  }
  EXPECT_TRUE(run.happens([moves] { return GameModelConfig::gameMode()->movesLeft() > moves; }));
  EXPECT_EQ(Framework::user().Money(), coins);
}

// Whoever opens a link gets levels from the web, never the device's own files, and none that the rules
// refuse.
TEST_F(AdminTest, ALinkBringsNoHarm) {
  for (const char* address : {"file:///etc/passwd", "app:/packs/ingame.pack", "javascript:alert(1)", ""}) {
    bool isRefused = false;
    TrialLevel::load(address, [&](const auto& trial) { isRefused = !trial; });
    EXPECT_TRUE(isRefused) << address;
  }
  for (const char* log : {"{}", "[]", "7", R"({"levelsLog": []})", R"({"level": 999999, "actions": []})",
                          R"({"level": 1, "levelData": "AAAA", "actions": []})"})
    EXPECT_FALSE(TrialLevel::fromLog(Json::parse(log))) << log;
  EXPECT_TRUE(TrialLevel::fromLog(
      Json::parse(R"([{"level": 2, "randomSeed": 5, "actions": [{"action": "swap"}]}])")));
}

TEST(ParseLevelTest, MakesOneBlockOfIceOfMany) {
  const std::pair<const char*, const char*> cells[] = {
      {R"(["ice_block_1","x","ice_block_3"])", R"(["x","ice_block_2"])"},
      {R"(["ice_block_4"])", R"(["ice_block_2"])"},
      {R"(["ice_block"])", "[]"},
      {"[20000,32102]", "[20000,32102]"},
  };
  for (const auto& [before, after] : cells) {
    const Value level = Json::parse(std::string(R"({"tileMap":[[)") + before + "]]}");
    ParseLevel::convert(level);
    EXPECT_EQ(Json::write(level), std::string(R"({"tileMap":[[)") + after + "]]}");
  }
}

TEST(ParseLevelTest, LeavesTheLevelsOfTheMapAlone) {
  int count = 0;
  for (const char* folder : {"/content/levels", "/tests/levels/corpus"})
    for (const auto& file : std::filesystem::directory_iterator(std::string(SOURCE_DIR) + folder)) {
      if (file.path().extension() != ".json" || file.path().stem().string().starts_with('_')) continue;
      const Value level =
          Json::parse(Folder(file.path().parent_path()).read(file.path().filename().string()).value_or(""));
      const Value converted = level.clone();
      ParseLevel::convert(converted);
      EXPECT_EQ(Json::parse(Json::writePretty(converted)), level) << file.path();
      ++count;
    }
  EXPECT_GE(count, 102);
}

}  // namespace
}  // namespace ravelo
