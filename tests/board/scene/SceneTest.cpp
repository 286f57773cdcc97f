#include <gtest/gtest.h>

#include <optional>
#include <string>

#include "account/levels/Userlevels.h"
#include "account/server/ScreenHooks.h"
#include "board/input/ToolSwapper.h"
#include "board/scene/BubbleMain.h"
#include "board/scene/EndGameManager.h"
#include "board/scene/LevelScreen.h"
#include "board/scene/PreViewCamera.h"
#include "engine/level/GameModelConfig.h"
#include "match3/actions/ActionAnimator.h"
#include "match3/board/FieldModel.h"
#include "match3/bots/BotGame.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/hints/DropsMoveHelper.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelInfo.h"
#include "match3/log/MovesLog.h"
#include "match3/modes/GameModeBase.h"
#include "match3/turn/EndGameController.h"
#include "platform/display/Layer.h"
#include "platform/display/Stage.h"
#include "platform/display/TouchRouter.h"
#include "server/Content.h"
#include "ui/UiTest.h"

namespace ravelo {
namespace {

Value shippedLevel(int number) {
  return Content::readLevel(SOURCE_DIR "/content/levels/" + std::to_string(number) + ".json")["settings"];
}

// A level in its scene, with a player who has a mouse.
class ScenePlayer : public LevelScreen, public Lifetime {
 public:
  ScenePlayer(Device& device, const Value& level, std::uint32_t seed,
              std::vector<std::string> startBoosters = {})
      : _device(device) {
    GameModelConfig::strongRandomSeed() = seed;
    auto& events = GameModelConfig::events();
    events.addEventListener<&ScenePlayer::onEnd>(Match3EventType::END_GAME, *this);
    screen = Framework::stageStarling()->addChild(std::make_shared<Container>());
    _overlay = screen->addChild(std::make_shared<Container>());
    _overlay->setTouchable(false);
    const auto place = screen->addChildAt(std::make_shared<Container>(), 0);
    place->setPosition(352, 72);
    LevelInfo info(level);
    if (!startBoosters.empty()) info.startBoosters = std::move(startBoosters);
    scene = std::make_unique<BubbleMain>(LevelConfigFactory::createFromObject(level, events), info, *place,
                                         *this);
    scene->startCameraPreView(alive([this] { scene->startGame(); }));
  }
  ~ScenePlayer() override { screen->removeFromParent(true); }

  // False when it does not come within three minutes.
  bool waitForMove() {
    for (int turn = 0; !isOver && !scene->weCanMove(); ++turn) {
      if (turn > 180 * Device::FRAMES_PER_SECOND) return false;
      _device.turn();
    }
    return true;
  }
  void mouse(PointerInput::Kind kind, FieldCoord cell, Point beside = {}) {
    const Point place = scene->views().field().toStage(centerOf(cell) + beside);
    _device.touches().push({.kind = kind, .position = place});
    _device.turn();
  }
  void press(FieldCoord cell) {
    mouse(PointerInput::Kind::DOWN, cell);
    mouse(PointerInput::Kind::UP, cell);
  }
  void swipe(FieldCoord from, FieldCoord to) {
    mouse(PointerInput::Kind::DOWN, from);
    mouse(PointerInput::Kind::MOVE, from, Point{(to.x - from.x) * 34., (to.y - from.y) * 34.});
    mouse(PointerInput::Kind::UP, to);
  }
  void playBestMove() {
    const auto move = scene->level().moveHelper().getBestPossibleMove();
    ASSERT_TRUE(move);
    swipe(move->moveFrom, move->moveTo);
  }
  void endNow(EndGameType reason) { scene->level().endGame().endGame(reason); }
  std::size_t count(ObjectType type) { return scene->level().field().getActiveItems(type).size(); }
  std::optional<FieldCoord> selected() {
    return std::static_pointer_cast<ToolSwapper>(scene->cursor().tool())->selected();
  }

  void showWinNotice(std::function<void()> onHide) override {
    Framework::fStarling()->clock().delayCall(1, std::move(onHide));
  }
  std::shared_ptr<Node> goalIcon(std::string_view) override { return nullptr; }
  Container& flightLayer() override { return *_overlay; }

  // What the player is told at the end: "won", "lost", "out of moves".
  void showLevelWon(const UIContainerData& end) override { tell("won", end); }
  void showLevelLost(const UIContainerData& end) override { tell("lost", end); }
  void showOutOfMoves() override { told.push_back("out of moves"); }

  std::shared_ptr<Container> screen;
  std::unique_ptr<BubbleMain> scene;
  bool isOver = false;
  std::vector<std::string> told;

 private:
  void onEnd(const Match3Event&) { isOver = true; }
  void tell(const std::string& word, const UIContainerData& end) {
    told.push_back(word + " with " + std::to_string(end.stars));
  }

  Device& _device;
  std::shared_ptr<Container> _overlay;
};

// Board, goal and score.
std::string stateOf(const Match3Logic& level) {
  std::string text;
  for (const CellModel& cell : level.field().cells()) {
    if (cell.x == 0) text += '\n';
    if (cell.item) text.append(nameOf(cell.item->color)).append(" ").append(nameOf(cell.item->type));
    for (const BlockerModel* blocker : cell.blockers)
      text.append("+").append(nameOf(blocker->type));
    text += '|';
  }
  const GameModeBase& mode = level.gameMode();
  return text + "\nscore " + std::to_string(mode.score()) + ", moves " + std::to_string(mode.movesLeft()) +
         ", goal " + std::to_string(mode.currentCount()) + " " +
         std::string(nameOf(level.endGame().typeEndGame()));
}

class PlayedLevels : public UiTest, public testing::WithParamInterface<int> {};

TEST_P(PlayedLevels, GoAsTheyDoWithoutPictures) {
  const Value level = shippedLevel(GetParam());
  BotGame plain(level, 3);
  ScenePlayer player(*device, level, 3);
  while (!player.isOver) {
    ASSERT_TRUE(player.waitForMove());
    ASSERT_EQ(stateOf(player.scene->level()), stateOf(plain.level()));
    const auto move = plain.level().moveHelper().getBestPossibleMove();
    if (plain.isOver() || !move) break;
    ASSERT_TRUE(plain.swap(move->moveFrom, move->moveTo));
    player.swipe(move->moveFrom, move->moveTo);
    ASSERT_FALSE(player.scene->weCanMove());
  }
  EXPECT_TRUE(player.isOver);
  EXPECT_EQ(stateOf(player.scene->level()), stateOf(plain.level()));
}

INSTANTIATE_TEST_SUITE_P(, PlayedLevels, testing::Range(1, 21));

class SceneTest : public UiTest {};

TEST_F(SceneTest, APressChoosesADropAndTheNextOneItsNeighbour) {
  ScenePlayer player(*device, shippedLevel(1), 3);
  ASSERT_TRUE(player.waitForMove());
  const auto move = player.scene->level().moveHelper().getBestPossibleMove();
  ASSERT_TRUE(move);
  const FieldCoord from = move->moveFrom, to = move->moveTo;
  const int moves = player.scene->level().gameMode().movesLeft();

  player.press(from);
  EXPECT_EQ(player.selected(), from);
  player.press(from);
  EXPECT_EQ(player.selected(), std::nullopt);

  using enum PointerInput::Kind;
  player.mouse(DOWN, from);
  player.mouse(MOVE, from, {31.9, 0});  // not far enough
  player.mouse(MOVE, from, {40, 40});   // neither way
  EXPECT_EQ(player.selected(), from);
  EXPECT_TRUE(player.scene->weCanMove());
  player.mouse(UP, from);

  player.press(to);
  EXPECT_EQ(player.selected(), std::nullopt);
  EXPECT_FALSE(player.scene->weCanMove());
  player.press(to);  // the board is busy
  EXPECT_EQ(player.selected(), std::nullopt);
  ASSERT_TRUE(player.waitForMove());
  EXPECT_EQ(player.scene->level().gameMode().movesLeft(), moves - 1);
}

TEST_F(SceneTest, BoughtMovesGoOnWhereTheLevelStopped) {
  ScenePlayer player(*device, shippedLevel(1), 3);
  ASSERT_TRUE(player.waitForMove());
  GameModeBase& mode = player.scene->level().gameMode();
  player.scene->setMovesTo(1);
  player.playBestMove();
  ASSERT_TRUE(player.waitForMove());
  ASSERT_TRUE(player.isOver);
  seconds(2.1);
  EXPECT_EQ(player.told, std::vector<std::string>{"out of moves"});
  EXPECT_FALSE(player.scene->weCanMove());

  player.isOver = false;
  mode.addMoves(5);
  const SpecElementVO bomb{ObjectType::BOMB, 1};
  const auto bombs = player.count(ObjectType::BOMB);
  player.scene->resumeLostGame({&bomb, 1});
  EXPECT_FALSE(player.scene->weCanMove());  // not before the bomb is there
  ASSERT_TRUE(player.waitForMove());
  EXPECT_EQ(player.count(ObjectType::BOMB), bombs + 1);
  player.playBestMove();
  ASSERT_TRUE(player.waitForMove());
  EXPECT_EQ(mode.movesLeft(), 4);
}

// Each end is reported once, and told in its own way and time.
TEST_F(SceneTest, AnEndIsReportedAndTold) {
  std::vector<std::string> reports;
  ScreenHooks::get().sendWinLevel = [&](const LevelRecord&) { reports.push_back("won"); };
  ScreenHooks::get().sendLoseLevel = [&](const LevelRecord&, bool surrender) {
    reports.push_back(surrender ? "surrendered" : "lost");
  };
  const struct {
    void (*end)(ScenePlayer& player);
    std::string report, toldAtOnce, toldLater;
  } cases[] = {
      {[](auto& player) { player.scene->surrender(); }, "surrendered", "lost with 1", ""},
      {[](auto& player) { player.endNow(EndGameType::NO_POSSIBLES); }, "lost", "lost with 1", ""},
      {[](auto& player) { player.endNow(EndGameType::LOSE_MOVE); }, "", "", "out of moves"},
      {[](auto& player) {
         player.scene->setMovesTo(0);
         player.scene->makeWin();
       },
       "won", "", "won with 1"},
  };
  const auto listOf = [](const std::string& word) {
    return word.empty() ? std::vector<std::string>() : std::vector{word};
  };
  for (const auto& [end, report, toldAtOnce, toldLater] : cases) {
    ScenePlayer player(*device, shippedLevel(1), 3);
    ASSERT_TRUE(player.waitForMove());
    reports.clear();
    end(player);
    EXPECT_EQ(reports, listOf(report));
    EXPECT_EQ(player.told, listOf(toldAtOnce));
    seconds(2.1);
    EXPECT_EQ(player.told, listOf(toldAtOnce.empty() ? toldLater : toldAtOnce));
    if (toldLater != "out of moves") continue;
    player.scene->endGameManager().showLoseDialog();  // the player gives up
    EXPECT_EQ(reports, listOf("lost"));
  }
}

// With start boosters, a bomb and moves that were bought.
TEST_F(SceneTest, AMovesLogPlaysTheSameGameAgain) {
  Value level = shippedLevel(2);
  level.set("movesLimit", 3);
  Value log;
  std::string end;
  {
    ScenePlayer player(*device, level, 8, {"sb_paint", "sb_fly"});
    ASSERT_TRUE(player.waitForMove());
    EXPECT_EQ(player.count(ObjectType::FLY), 3);
    EXPECT_EQ(player.count(ObjectType::PAINT), 1);
    Match3Logic& logic = player.scene->level();
    player.playBestMove();
    ASSERT_TRUE(player.waitForMove());
    logic.movesLog().pushBooster("gb_bomb", {4, 4});
    logic.useBooster(4, 4, BoosterType::BOMB);
    ASSERT_TRUE(player.waitForMove());
    while (!player.isOver) {
      player.playBestMove();
      ASSERT_TRUE(player.waitForMove());
    }
    ASSERT_EQ(logic.endGame().typeEndGame(), EndGameType::LOSE_MOVE);
    player.isOver = false;
    logic.gameMode().addMoves(2);
    const SpecElementVO stripes{ObjectType::STRIPE, 2};
    player.scene->resumeLostGame({&stripes, 1});
    ASSERT_TRUE(player.waitForMove());
    player.playBestMove();
    ASSERT_TRUE(player.waitForMove());
    end = stateOf(logic);
    log = logic.movesLog().levelLog();
  }
  GameModelConfig::movesLog().runLog(log);
  GameModelConfig::isTestLevel() = true;
  Value again = level.clone();
  again.set("startBoosters", log["startBoosters"]);
  ScenePlayer player(*device, again, log["randomSeed"].toUint());
  for (int second = 0; GameModelConfig::movesLog().hasNextActionInRunLog() && second < 600; ++second)
    seconds(1);
  player.isOver = false;  // it went on
  ASSERT_TRUE(player.waitForMove());
  EXPECT_EQ(stateOf(player.scene->level()), end);
}

// The camera stands on its first target at once, travels over the others and comes to rest on the last.
TEST_F(SceneTest, TheCameraShowsTheWholeBoardFirst) {
  const struct {
    std::vector<FieldCoord> targets;
    bool isReversed;
    Point start, end;
    double seconds;
  } cases[] = {
      {{{4, 4}}, false, {0, 0}, {0, 0}, 0},
      {{{4, 4}, {4, 8}, {4, 12}}, false, {0, -512}, {0, 0}, 1.024},  // one hop: they stand in a line
      {{{4, 4}, {4, 8}, {4, 12}}, true, {0, 0}, {0, -512}, 1.024},
      {{{4, 4}, {8, 4}, {8, 9}}, false, {-256, -320}, {0, 0}, 0.64 + 1.024},  // short hops are slow
  };
  for (const auto& [targets, isReversed, start, end, duration] : cases) {
    LevelConfig config;
    config.cameraTargets = targets;
    config.reverseLevelIntroCameraScroll = isReversed;
    FieldContainer board;
    PreViewCamera camera(board, config);
    EXPECT_EQ((Point{board.x(), board.y()}), start);
    int calls = 0;
    camera.play([&] { ++calls; });
    EXPECT_EQ(calls, duration == 0);
    seconds(std::max(0.0, duration - 0.1));
    EXPECT_EQ(calls, duration == 0);
    seconds(0.3);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ((Point{board.x(), board.y()}), end);
  }
}

}  // namespace
}  // namespace ravelo
