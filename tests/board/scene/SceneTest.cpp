#include <gtest/gtest.h>

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "account/AnalyticsNotes.h"
#include "account/levels/Userlevels.h"
#include "base/Json.h"
#include "board/boosters/BoosterManager.h"
#include "board/scene/PreViewCamera.h"
#include "board/scene/ScenePlayer.h"
#include "engine/events/FwEventType.h"
#include "engine/log/Debug.h"
#include "match3/actions/ActionAnimator.h"
#include "match3/actions/ActionData.h"
#include "match3/bots/BotGame.h"
#include "match3/level/LevelDrawing.h"
#include "match3/log/MovesLog.h"
#include "ui/UiTest.h"

namespace ravelo {
namespace {

class PlayedLevels : public UiTest, public Lifetime, public testing::WithParamInterface<int> {};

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

// The server hears of a win before the goal is reached, with all that the finale will bring. In
// level 18 the camera has to come back before the first move.
TEST_P(PlayedLevels, AreWonWhenTheirGoalIsReached) {
  Value report;
  Framework::addEventListener(FwEventType::HTTP_REQUESTED, listener([&](const Event& event) {
                                const Value& fields = event.data["variables"];
                                if (fields["action"] != Value("end_game")) return;
                                EXPECT_TRUE(report.isMissing()) << "twice";
                                report = fields;
                              }));
  const int number = GetParam();
  Value level = shippedLevel(number).clone();
  level.set("movesLimit", level["movesLimit"].toInt() + 20);
  level.set("reverseLevelIntroCameraScroll", number == 18);
  if (number % 2 == 0) level.set("startBoosters", Value::list({"sb_paint", "sb_fly"}));
  ScenePlayer player(*device, level, 5);
  const auto& logic = player.scene->level();
  int turn = 0, goalReached = 0, reported = 0;
  while (!player.isOver && ++turn < 20'000) {
    if (player.scene->weCanMove()) player.playBestMove();
    turns(1);
    if (!logic.gameMode().isWin())
      goalReached = 0;
    else if (goalReached == 0)
      goalReached = turn;
    if (reported == 0 && !report.isMissing()) reported = turn;
  }
  ASSERT_EQ(logic.endGame().typeEndGame(), EndGameType::END_GAME_WIN);
  EXPECT_GT(reported, 0);
  EXPECT_LE(reported, goalReached) << "and the finale ended in turn " << turn;
  EXPECT_EQ(report["score"].toInt(), logic.gameMode().score());
  EXPECT_EQ(report["star"].toInt(), std::max(logic.gameMode().stars(), 1));
  EXPECT_EQ(report["success"].toInt(), 1);
  EXPECT_EQ(report["used_moves"].toInt(), logic.gameMode().steps());
}

INSTANTIATE_TEST_SUITE_P(, PlayedLevels, testing::Range(1, 21));

class SceneTest : public UiTest {};

TEST_F(SceneTest, APressChoosesADropAndTheNextOneItsNeighbour) {
  ScenePlayer player(*device, ownLevel(), 3);
  ASSERT_TRUE(player.waitForMove());
  const auto move = player.scene->level().moveHelper().getBestPossibleMove();
  ASSERT_TRUE(move);
  const FieldCoord from = move->moveFrom, to = move->moveTo;
  const int moves = player.scene->level().gameMode().movesLeft();

  player.press(from);
  EXPECT_EQ(player.selected(), from);
  player.press(from);
  EXPECT_EQ(player.selected(), std::nullopt);

  player.press(from);
  player.press(to);
  EXPECT_EQ(player.selected(), std::nullopt);
  EXPECT_FALSE(player.scene->weCanMove());
  player.press(to);  // the board is busy
  EXPECT_EQ(player.selected(), std::nullopt);
  ASSERT_TRUE(player.waitForMove());
  EXPECT_EQ(player.scene->level().gameMode().movesLeft(), moves - 1);
}

// The hint has moved it until then.
TEST_F(SceneTest, AChosenDropIsLargeAlsoAfterAHint) {
  using enum PointerInput::Kind;
  ScenePlayer player(*device, ownLevel(), 3);
  ASSERT_TRUE(player.waitForMove());
  turns(6 * Device::FRAMES_PER_SECOND);
  const auto move = player.scene->level().moveHelper().getBestPossibleMove();
  ASSERT_TRUE(move);
  const FieldCoord cell = player.scene->level().field().cellAt(*move->cells.begin()).getCoordinate();
  player.mouse(DOWN, cell);
  turns(10);
  player.mouse(UP, cell);
  turns(10);
  EXPECT_EQ(player.selected(), cell);
  EXPECT_NEAR(player.scene->views().field().getItemFromCell(cell.x, cell.y)->currentImage()->scale(), 1.1,
              1e-6);
}

// A press marks; what the finger does then decides.
TEST_F(SceneTest, AFingerThatMovesPushesTheDropBeneathIt) {
  using enum PointerInput::Kind;
  ScenePlayer player(*device, ownLevel(), 3);
  ASSERT_TRUE(player.waitForMove());
  const auto move = player.scene->level().moveHelper().getBestPossibleMove();
  ASSERT_TRUE(move);
  const FieldCoord from = move->moveFrom, to = move->moveTo;

  // Too short, neither way, off the board, taken away by the system.
  const FieldCoord edge{from.x, 17};
  const struct {
    FieldCoord cell;
    Point way;
    PointerInput::Kind end;
  } vain[] = {{from, {31.9, 0}, UP}, {from, {40, 40}, UP}, {edge, {0, -40}, UP}, {from, {0, 0}, CANCEL}};
  for (const auto& [cell, way, end] : vain) {
    player.mouse(DOWN, cell);
    EXPECT_EQ(player.selected(), cell);
    player.mouse(MOVE, cell, way);
    player.mouse(end, cell, way);
    EXPECT_EQ(player.selected(), std::nullopt);
    player.press(to);  // would swap the two
    EXPECT_EQ(player.selected(), to);
    player.press(to);
  }
  EXPECT_TRUE(player.scene->weCanMove());

  // A finger near the edge of the cell doesn't rest quite still.
  player.mouse(DOWN, from, {28, 0});
  player.mouse(MOVE, from, {34, 2});
  player.mouse(UP, from, {34, 2});
  EXPECT_EQ(player.selected(), from);

  player.swipe(from, to);  // the marked one, too
  EXPECT_FALSE(player.scene->weCanMove());
  ASSERT_TRUE(player.waitForMove());
  EXPECT_EQ(player.scene->level().gameMode().steps(), 1);
}

// Also where its drop is still on its way.
TEST_F(SceneTest, ABusyBoardHearsNothing) {
  using enum PointerInput::Kind;
  ScenePlayer player(*device, ownLevel(), 3);
  ASSERT_TRUE(player.waitForMove());
  player.playBestMove();
  const FieldModel& field = player.scene->level().field();
  const FieldCoord corner = field.activeBoardArea.topLeft;
  for (int i = 0; !player.scene->weCanMove(); i += 7) {
    const FieldCoord cell{corner.x + i % 9, corner.y + i / 9 % 9};
    const CellModel* model = field.getCell(cell);
    if (!model || !model->isItemOnTop()) {
      turns(1);
      continue;
    }
    player.mouse(DOWN, cell);
    EXPECT_FALSE(player.selected());
    player.mouse(UP, cell);
  }
  EXPECT_EQ(player.wrongTaps, 0);
}

// Storms and vines may become more than there were.
TEST_F(SceneTest, TheShareOfTheGoalIsNeverNegative) {
  const Value level =
      Content::readLevel(SOURCE_DIR "/tests/levels/corpus/storms_of_both_kinds.json")["settings"];
  ScenePlayer player(*device, level, 3);
  ActionData cloud;
  cloud.type = ObjectType::WHITE_STORM;
  for (int i = 0; i < 50; ++i)
    player.scene->level().events().dispatchEventWith(Match3EventType::SPAWN_CLOUD, &cloud);
  const Value fail = EndGameManager::getFailData();
  EXPECT_GT(fail["value"].toInt(), fail["total"].toInt());
  EXPECT_EQ(fail["procentCollect"].toNumber(), 0);
}

TEST_F(SceneTest, DropsThatGoRoundForEverAreSeenForSomeSeconds) {
  const Value level =
      Content::readLevel(SOURCE_DIR "/tests/levels/restless/drops_that_go_round.json")["settings"];
  ScenePlayer player(*device, level, 3);
  for (int second = 0; second < 20 && !player.scene->weCanMove(); ++second)
    seconds(1);
  EXPECT_TRUE(player.scene->weCanMove());
}

// New drops of a single colour match for ever.
TEST_F(SceneTest, NobodyWaitsForMatchesWithoutEnd) {
  const Value level = LevelDrawing::toLevel(Json::parse(R"({
    "levelType": "collector", "movesLimit": 9, "numberOfColors": 5, "starPoints": [100, 200, 300],
    "collectorTargets": [{"code": "blue", "count": 999}],
    "factories": [{"id": 1, "normal": [0, 1], "colors": ["red"]}],
    "board": [".......", ".......", ".......", ".......", ".......", "......."]})"));
  ScenePlayer player(*device, level, 3);
  ASSERT_TRUE(player.waitForMove());
  player.playBestMove();
  seconds(30);
  EXPECT_FALSE(player.scene->weCanMove());
  seconds(35);
  EXPECT_TRUE(player.scene->weCanMove());
  for (const CellModel& cell : player.scene->level().field().cells()) {
    const auto view = player.scene->views().field().getItemFromCell(cell.x, cell.y);
    ASSERT_EQ(view != nullptr, cell.item != nullptr);
    ASSERT_TRUE(!view || view->isEqualWithData(cell.item->getFieldObjectData()));
  }
  EXPECT_EQ(Debug::getAllLog().find("empty target"), std::string::npos);

  // Whoever has won may leave the rest of the show out, and loses no points by it.
  player.scene->makeWin();
  seconds(3);
  EXPECT_TRUE(player.told.empty());
  player.scene->surrender();
  const int score = player.scene->level().gameMode().score();
  EXPECT_EQ(player.scene->level().gameMode().movesLeft(), 0);
  seconds(2.1);
  EXPECT_EQ(player.told.size(), 1U);
  EXPECT_EQ(player.scene->level().gameMode().score(), score);
}

TEST_F(SceneTest, BoughtMovesGoOnWhereTheLevelStopped) {
  ScenePlayer player(*device, ownLevel(), 3);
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
  auto& reports = AnalyticsNotes::take().reports;
  const struct {
    void (*end)(ScenePlayer& player);
    std::string report, toldAtOnce, toldLater;
  } cases[] = {
      {[](auto& player) { player.scene->surrender(); }, "surrendered", "lost with 1", ""},
      {[](auto& player) { player.endNow(EndGameType::END_GAME_NO_POSSIBLES); }, "lost", "lost with 1", ""},
      {[](auto& player) { player.endNow(EndGameType::END_GAME_LOSE_MOVE); }, "", "", "out of moves"},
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
    ScenePlayer player(*device, ownLevel(), 3);
    ASSERT_TRUE(player.waitForMove());
    reports.clear();
    end(player);
    std::erase(reports, "achieved");
    EXPECT_EQ(reports, listOf(report));
    EXPECT_EQ(player.told, listOf(toldAtOnce));
    seconds(2.1);
    EXPECT_EQ(player.told, listOf(toldAtOnce.empty() ? toldLater : toldAtOnce));
    if (toldLater != "out of moves") continue;
    player.scene->endGameManager().showLoseDialog();  // the player gives up
    EXPECT_EQ(reports, listOf("lost"));
  }
}

// With start boosters, boosters of the board and moves that were bought.
TEST_F(SceneTest, AMovesLogPlaysTheSameGameAgain) {
  Value level = ownLevel();
  level.set("movesLimit", 3);
  Value goal = level["collectorTargets"][0];
  goal.set("count", 99);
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
    own({"gb_bomb", "gb_swap"});
    player.use("gb_swap", {{4, 19}, {5, 19}});
    ASSERT_TRUE(player.waitForMove());
    player.use("gb_bomb", {{4, 18}});
    ASSERT_TRUE(player.waitForMove());
    while (!player.isOver) {
      player.playBestMove();
      ASSERT_TRUE(player.waitForMove());
    }
    ASSERT_EQ(logic.endGame().typeEndGame(), EndGameType::END_GAME_LOSE_MOVE);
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

TEST_F(SceneTest, AfterTheJourneyTheBoardInPlayIsSeen) {
  Value level = ownLevel();
  level.set("reverseLevelIntroCameraScroll", true);
  ScenePlayer player(*device, level, 3);
  ASSERT_TRUE(player.waitForMove());
  const FieldCoord corner = player.scene->level().field().activeBoardArea.topLeft;
  EXPECT_EQ(-player.scene->views().fieldContainer().y(), corner.y * CELL_SIZE);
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
