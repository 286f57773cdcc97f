#include <gtest/gtest.h>

#include <algorithm>
#include <iterator>
#include <string>
#include <utility>
#include <vector>

#include "account/boosters/UserBoosters.h"
#include "board/effects/BoardEffects.h"
#include "board/scene/BubbleMain.h"
#include "engine/level/GameModelConfig.h"
#include "engine/locale/Locale.h"
#include "match3/LevelFixture.h"
#include "match3/events/Match3EventDispatcher.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/TouchRouter.h"
#include "platform/input/Keyboard.h"
#include "platform/text/TextField.h"
#include "screens/ScreenPlayer.h"
#include "screens/game/IngameScorePanelSB.h"
#include "screens/game/TabletOverSB.h"
#include "screens/game/TargetPanelSB.h"
#include "ui/UiTest.h"
#include "ui/characters/Character.h"
#include "ui/input/KeyboardManager.h"
#include "ui/layout/SBuilder.h"

namespace ravelo {
namespace {

// The game screen's document with its panels, and a level whose records play at once.
class GameScreenTest : public UiTest {
 protected:
  void startLevel(LevelFixture& game) {
    logic = &GameModelConfig::startLevel(std::move(game.config), game.info);
    logic->init();
    screen = SBuilder::build("ingame_h");
    ASSERT_TRUE(screen);
    Framework::stageStarling()->addChild(screen);
    targets = TargetPanelSB::create(screen);
  }
  void TearDown() override { GameModelConfig::endLevel(); }

  std::string textOf(std::string_view path) const {
    const auto field = elementOf<TextField>(screen, path);
    return field ? field->text() : "no text";
  }
  static void collect(ItemColor color, ObjectType type = ObjectType::DEFAULT) {
    GameModelConfig::events().dispatchEventWith(Match3EventType::COLLECT_ITEM, CollectedObject{color, type});
  }

  Match3Logic* logic = nullptr;
  std::shared_ptr<Container> screen;
  std::unique_ptr<TargetPanelSB> targets;
};

TEST_F(GameScreenTest, CountsWhatIsCollected) {
  LevelFixture game({"RGRG", "GRGR", "RGRG"});
  game.config->levelVariant.collectorTargets = {{traits(ItemColor::RED).code, 2},
                                                {traits(ItemColor::GREEN).code, 9}};
  startLevel(game);
  EXPECT_EQ(textOf("collect_targets|target_1|TXT_TARGET"), "0/2");
  EXPECT_FALSE(elementOf(screen, "collect_targets|target_3"));
  EXPECT_FALSE(elementOf(screen, "level_target")->isVisible());

  collect(ItemColor::RED);
  EXPECT_EQ(textOf("collect_targets|target_1|TXT_TARGET"), "1/2");
  collect(ItemColor::RED);
  EXPECT_TRUE(elementOf(screen, "collect_targets|target_1|complete")->isVisible());
  EXPECT_EQ(textOf("collect_targets|target_1|TXT_TARGET"), "no text");
  collect(ItemColor::RED);
  EXPECT_EQ(textOf("collect_targets|target_2|TXT_TARGET"), "0/9");
  EXPECT_EQ(targets->getTargetIcon("green"), elementOf(screen, "collect_targets|target_2|icon"));
  EXPECT_FALSE(targets->getTargetIcon("blue"));
}

TEST_F(GameScreenTest, ShowsWhichSideLeads) {
  LevelFixture game({"RGRG", "GRGR", "RGRG"});
  game.setType(LevelType::BATTLE);
  game.config->levelVariant.leftTargets = {traits(ItemColor::RED).code, traits(ItemColor::BLUE).code};
  game.config->levelVariant.rightTargets = {traits(ItemColor::GREEN).code, 0};
  game.config->levelVariant.targetCount = 10;
  startLevel(game);
  const auto left = elementOf(screen, "battle_targets|progress_left|battle_line_left");
  const auto right = elementOf(screen, "battle_targets|progress_right|battle_line_right");
  const double leftStart = left->x(), rightStart = right->x();
  for (int i = 0; i < 5; ++i)
    collect(ItemColor::RED);
  collect(ItemColor::GREEN);
  EXPECT_EQ(textOf("battle_targets|target_left|TXT_TARGET"), "5/10");
  EXPECT_EQ(left->x(), leftStart + 115);
  EXPECT_EQ(right->x(), rightStart - 23);
  EXPECT_EQ(targets->getTargetIcon("green"), elementOf(screen, "battle_targets|target_right|icon"));
  // Both animals of a side stand in one place, and both fly there.
  const auto icons = elementOf<Container>(screen, "battle_targets|target_left|icon");
  ASSERT_TRUE(icons);
  EXPECT_EQ(icons->childCount(), 2);
  EXPECT_EQ(targets->getTargetIcon("blue"), icons);
}

TEST_F(GameScreenTest, PanelsStayInAWindowThatGetsFlatter) {
  device->resize(1000, 750);
  ScreenPlayer player(*device);
  ASSERT_TRUE(player.begin(1));
  const auto panel = elementOf(GameField::getInstance().MC(), "score_panel");
  const double before = panel->toStage({}).y;
  device->resize(1280, 720);
  EXPECT_NEAR(panel->toStage({}).y, before, 1);
  GameField::getInstance().hide();
}

TEST_F(GameScreenTest, CountsMovesAndPoints) {
  LevelFixture game({"RGRG", "GRGR", "RGRG"});
  game.config->levelVariant.movesLimit = 6;
  game.config->levelVariant.scoreTargets = {1000, 2000, 4000};
  startLevel(game);
  const auto bar = elementOf(screen, "score_panel|score_progress");
  const double start = bar->x(), length = bar->width();
  IngameScorePanelSB panel(elementOf<Container>(screen, "score_panel"));
  const auto partOfBar = [&] {
    const Rectangle seen = *bar->clip();
    EXPECT_EQ(bar->x() + seen.x, start);
    return seen.width / length;
  };
  EXPECT_EQ(partOfBar(), 0);

  GameModelConfig::events().dispatchEventWith(Match3EventType::ADD_SCORE, 30);
  EXPECT_NEAR(partOfBar() * length, 28, 1e-9);
  GameModelConfig::events().dispatchEventWith(Match3EventType::ADD_SCORE, 2970);
  EXPECT_EQ(textOf("score_panel|scores|TXT_SCORE_NUM"), "3 000");
  EXPECT_NEAR(partOfBar(), 2.5 / 3, 1e-9);
  seconds(2);
  EXPECT_EQ(elementOf(screen, "score_panel|stars|star2")->alpha(), 1);
  EXPECT_EQ(elementOf(screen, "score_panel|stars|star3")->alpha(), 0);

  GameModeBase& mode = *GameModelConfig::gameMode();
  mode.addMoves(-4);
  EXPECT_EQ(textOf("score_panel|TXT_MOVE"), "2");
  bool isShown = false;
  mode.addMoves(12, [&] { isShown = true; });
  seconds(0.7);
  EXPECT_EQ(textOf("score_panel|TXT_MOVE"), "12");
  mode.addMoves(-1);  // meanwhile
  seconds(0.5);
  EXPECT_EQ(textOf("score_panel|TXT_MOVE"), "13");
  EXPECT_FALSE(isShown);
  seconds(0.5);
  EXPECT_TRUE(isShown);
}

TEST_F(GameScreenTest, GoalDialogsCloseOnce) {
  auto& frame = TabletOverSB::getInstance();
  int calls = 0;
  auto light = frame.hold();  // somebody else's
  auto request = PopupManager::showOverLevel<MenuInfoWonSB>().whenClosed([&] { ++calls; });
  seconds(1);
  device->touches().push({.kind = PointerInput::Kind::DOWN, .position = {30, 700}});  // beside the paper
  device->touches().push({.kind = PointerInput::Kind::UP, .position = {30, 700}});
  seconds(1);
  EXPECT_EQ(calls, 1);
  EXPECT_TRUE(frame.isVisible());

  KeyboardManager::catchKeyboard();
  request = PopupManager::showOverLevel<MenuInfoWonSB>().whenClosed([&] { ++calls; });
  seconds(0.2);
  device->keyboard().press({.keyCode = Key::ENTER});
  device->keyboard().release({.keyCode = Key::ENTER});
  seconds(1);
  EXPECT_EQ(calls, 2);

  request = PopupManager::showOverLevel<MenuInfoWonSB>().whenClosed([&] { ++calls; });
  light.reset();
  seconds(2);
  EXPECT_FALSE(request.isOver());
  seconds(2);
  EXPECT_EQ(calls, 3);
  EXPECT_FALSE(frame.isVisible());
  light = frame.hold();
  EXPECT_EQ(frame.MC()->scale(), 1) << "as large as the first time";
}

// Where the animals are, each with its size; those that can't be seen whole are missing.
std::vector<Matrix> animalsOn(const Node& node) {
  std::vector<Matrix> found;
  if (!node.isVisible() || node.alpha() < 1) return found;
  if (dynamic_cast<const Character*>(&node)) return {node.matrixToStage()};
  if (const auto* container = dynamic_cast<const Container*>(&node))
    for (const auto& child : container->children())
      std::ranges::copy(animalsOn(*child), std::back_inserter(found));
  return found;
}

TEST_F(GameScreenTest, TheAnimalsAreInEveryFrameWhileDialogsComeAndGo) {
  ScreenPlayer player(*device);
  GameField& field = GameField::getInstance();
  ASSERT_TRUE(player.begin(12));
  ASSERT_TRUE(player.waitForBoard());
  const auto animals = animalsOn(device->gameLayer()->stage());
  ASSERT_EQ(animals.size(), 2u);
  const auto watch = [&](const char* what, double time) {
    for (int frame = 0; frame < time * Device::FRAMES_PER_SECOND; ++frame) {
      turns(1);
      EXPECT_EQ(animalsOn(device->gameLayer()->stage()), animals) << what << ", frame " << frame;
    }
  };
  field.showOutOfMoves();
  watch("the offer opens", 0.6);
  PopupManager::onTop()->hide();
  watch("the offer closes", 0.6);
  field.showOutOfMoves();
  watch("the offer opens again", 0.1);
  PopupManager::onTop()->hide();
  field.showLevelLost({.level = 12});
  watch("a loss follows it", 0.6);
  PopupManager::onTop()->hide();
  watch("the loss closes", 0.6);
  field.showLevelWon({.level = 12, .stars = 2, .score = 12480});
  watch("a win opens", 0.6);
  PopupManager::onTop()->hide();
  watch("a win closes", 0.6);
  field.hide();
}

// While the camera travels, and while the goal is shown.
TEST_F(GameScreenTest, WhoGivesUpBeforeTheBeginningLosesNoBooster) {
  Framework::user().setLevel(40);
  Framework::user().items().parse(
      Value::list({Value::map({{"id", 1}, {"subcode", "sb_paint"}, {"amount", 2}})}));
  for (const double moment : {0.3, 2.0}) {
    ScreenPlayer player(*device);
    const auto info = Userlevels::getLevelInfo(12);
    info->startBoosters = {"sb_paint"};
    GameField::getInstance().show();
    ASSERT_TRUE(GameField::getInstance().startGame(*info, {}));
    seconds(moment);
    GameField::getInstance().scene()->surrender();
    seconds(6);
    EXPECT_EQ(UserBoosters::getCountByName("sb_paint"), 2);
    EXPECT_EQ(PopupManager::onTop()->className(), "MenuLoseGameSB");
    EXPECT_FALSE(player.isOpen());
    PopupManager::hideAllPopups();
    EXPECT_FALSE(PopupManager::onTop()) << "the goal of a lost level";
    GameField::getInstance().hide();
  }
}

// "Stick with one team!" is for those who have played.
TEST_F(GameScreenTest, WhoLeavesABattleWithoutAMoveGetsNoAdvice) {
  ScreenPlayer player(*device);
  Locale::init();
  const auto textAfter = [&](int moves) {
    EXPECT_TRUE(player.begin(15));
    EXPECT_TRUE(player.waitForBoard());
    while (GameModelConfig::gameMode()->steps() < moves)
      player.playOn();
    GameField::getInstance().scene()->surrender();
    seconds(1);
    const auto text = elementOf<TextField>(PopupManager::onTop()->MC(), "MISSION_DESC")->text();
    PopupManager::hideAllPopups();
    GameField::getInstance().hide();
    return text;
  };
  EXPECT_EQ(textAfter(0), Locale::T("LEVEL_FAILED_DESCRIPTION_BATTLE_NO_MOVE"));
  EXPECT_EQ(textAfter(1), Locale::T("LEVEL_FAILED_DESCRIPTION_BATTLE"));
}

TEST_F(GameScreenTest, AdministratorsChangeTheBoard) {
  ScreenPlayer player(*device);
  Framework::user().Admin = 1;
  ASSERT_TRUE(player.begin(1));
  GameField& field = GameField::getInstance();
  FieldModel& board = *GameModelConfig::field();
  const CellModel& cell = *board.getCell(board.activeBoardArea.center());  // where the camera looks
  const Point place = elementOf(field.MC(), "game_field")->toStage(centerOf({4, 4}));
  const auto turnWheel = [&](double notches) {
    device->touches().push({.kind = PointerInput::Kind::WHEEL, .position = place, .notches = notches});
    turns(1);
  };
  device->touches().push({.kind = PointerInput::Kind::MOVE, .position = place});
  turns(1);
  const ItemColor color = cell.item->color;
  turnWheel(1);
  EXPECT_EQ(cell.item->type, ObjectType::FLY);
  EXPECT_EQ(cell.item->color, color);
  turnWheel(-1);
  EXPECT_NE(cell.item->color, color);

  device->keyboard().press({.keyCode = '4'});
  for (const ObjectType type : {ObjectType::ANTI_MOVE, ObjectType::VINE_2, ObjectType::NONE}) {
    turnWheel(1);
    EXPECT_EQ(cell.blockers.empty() ? ObjectType::NONE : cell.blockers.front()->type, type);
  }
  device->keyboard().release({.keyCode = '4'});
  turnWheel(1);
  EXPECT_EQ(cell.item->type, ObjectType::HORIZONTAL);
  field.hide();
}

}  // namespace
}  // namespace ravelo
