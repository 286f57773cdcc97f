#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <iterator>
#include <string>
#include <string_view>

#include "board/boosters/BoosterManager.h"
#include "board/scene/BubbleMain.h"
#include "board/view/BoardSpace.h"
#include "match3/modes/GameModeBase.h"
#include "platform/display/Quad.h"
#include "platform/display/TouchRouter.h"
#include "platform/input/Keyboard.h"
#include "screens/ScreenPlayer.h"
#include "screens/admin/TrialLevel.h"
#include "screens/tutorial/MenuTutorialSB.h"
#include "screens/tutorial/Tutorial.h"
#include "screens/tutorial/TutorialMask.h"
#include "ui/ScreenRun.h"
#include "ui/UiTest.h"
#include "ui/layout/SBuilder.h"
#include "ui/scene/SceneStarling.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {
namespace {

using Type = TutorialStep::Type;

std::shared_ptr<TutorialMask> shownMask() {
  for (const auto& element : SceneStarling::scene().children())
    if (auto found = std::dynamic_pointer_cast<TutorialMask>(element); found && found->isTouchable())
      return found;
  return nullptr;
}

// Somebody who has never played before, with one finger.
class TutorialTest : public UiTest {
 protected:
  // Up to the first move.
  void begin(int level, std::uint32_t seed) {
    Framework::user().setLevel(level);
    Framework::user().UserLevels.write(level, {});  // levels get easier later, and their boards others
    GameModelConfig::strongRandomSeed() = seed;
    ASSERT_TRUE(player.begin(level));
    ASSERT_TRUE(player.waitForBoard());
  }
  void waitForRest() {
    for (int turn = 0; player.isPlaying() && turn < 1000; ++turn)
      turns(1);
    seconds(0.1);
  }

  static Point placeOf(FieldCoord cell) {
    const FieldCoord corner = GameModelConfig::field()->activeBoardArea.topLeft;
    return elementOf(GameField::getInstance().MC(), "game_field")
        ->toStage(centerOf({cell.x - corner.x, cell.y - corner.y}));
  }
  void swipe(Point from, Point to) {
    using enum PointerInput::Kind;
    for (const auto& [kind, place] : {std::pair{DOWN, from}, {MOVE, to}, {UP, to}}) {
      device->touches().push({.kind = kind, .position = place, .finger = 1});
      turns(2);
    }
  }
  void tap(Point place) { swipe(place, place); }

  ScreenPlayer player{*device};
};

// Whether the cells that a step shows hold what its text speaks of, some of them or all.
bool showsWhatItNames(const TutorialStep& step) {
  constexpr struct {
    std::string_view text;
    ObjectType kind;
    bool isEverywhere;
  } NAMED[]{{"tutorial_bubble_step_2", ObjectType::FLY, false},
            {"tutorial_ticket_field", ObjectType::ICE, true},
            {"tutorial_ticket_step_1", ObjectType::ICE, true},
            {"tutorial_battery_field", ObjectType::CONTAINER, true},
            {"tutorial_battery_step_1", ObjectType::CONTAINER, false},
            {"tutorial_vip_field", ObjectType::BUBBLE, false}};
  const auto* named = std::ranges::find(NAMED, step.textKey, [](const auto& row) { return row.text; });
  if (named == std::end(NAMED)) return true;
  const auto count = std::ranges::count_if(step.move.cells, [&](FieldCoord place) {
    const FieldModel& board = *GameModelConfig::field();
    const bool isGap = step.type == Type::FIELD_MASK && place.isSameCell(step.move.to);
    const ItemModel* drop = board.getCell(isGap ? step.move.from : place)->item;
    return board.getCell(place)->getBlockerByRootType(named->kind) || (drop && drop->type == named->kind);
  });
  return named->isEverywhere ? count == std::ssize(step.move.cells) : count > 0;
}

class TaughtLevels : public TutorialTest, public testing::WithParamInterface<int> {};

// Does nothing but what is shown, on boards of the level and on any others.
TEST_P(TaughtLevels, LeadThePlayer) {
  const int level = GetParam();
  const Value own = CommonVariables::Levels()[std::to_string(level)]["settings"]["seeds"];
  for (std::uint32_t game = 0; game < 20; ++game) {
    const bool isOwn = game < own.size() || own.size() == 0;
    const std::uint32_t seed = game < own.size() ? own[game].toUint() : 1000 + game;
    SCOPED_TRACE(seed);
    begin(level, seed);
    const auto& mode = *GameModelConfig::gameMode();
    for (int index = 0; index < 2; ++index)
      for (const TutorialStep* step : TutorialConfig::getFieldSteps(level, index)) {
        SCOPED_TRACE(step->textKey);
        if (mode.steps() < index) break;  // the move before wasn't shown
        seconds(0.5);
        if (!shownMask()) {
          EXPECT_TRUE(!isOwn && step->type == Type::FIELD_MASK) << "nothing is shown";
          continue;
        }
        EXPECT_TRUE(!isOwn || showsWhatItNames(*step));
        seconds(1.5);
        if (step->type == Type::FIELD_MASK) {
          tap({30, 300});
          EXPECT_TRUE(shownMask()) << "it waits for the move";
          swipe(placeOf(step->move.from), placeOf(step->move.to));
          EXPECT_EQ(mode.steps(), index + 1) << "the move can't be made";
        } else if (game % 2 == 0) {
          tap({30, 300});
        } else {
          device->keyboard().press({.keyCode = Key::ENTER});
        }
        waitForRest();
      }
    EXPECT_FALSE(shownMask());
    EXPECT_FALSE(GameModelConfig::logic()->endGame().isGameFinished());
    GameField::getInstance().hide();
    turns(3);
  }
}

// The darkness lies where it should in every window, also when the player turns the device meanwhile.
TEST_F(TutorialTest, FollowsTheWindow) {
  player.putOwnLevel(1);
  begin(1, 644);
  seconds(1);
  for (const auto& [width, height] : {std::pair{960, 720}, {1560, 720}, {500, 900}, {1280, 720}}) {
    device->resize(width, height);
    turns(3);
    const Layer& layer = *Framework::fStarling();
    const auto isOpen = [&](Point place) { return !shownMask()->hitTest(place); };
    EXPECT_TRUE(isOpen(placeOf({4, 22})));
    EXPECT_TRUE(isOpen(placeOf({5, 23}) + Point{31, 31}));
    EXPECT_FALSE(isOpen(placeOf({5, 23}) + Point{37, 0}));
    EXPECT_FALSE(isOpen(placeOf({5, 22})));
    EXPECT_EQ(shownMask()->width(), layer.stage().width());
  }
  swipe(placeOf({4, 22}), placeOf({4, 23}));
  EXPECT_FALSE(shownMask());
}

// Whoever does something else is neither lost nor stuck.
TEST_F(TutorialTest, WaitsForTheMoveThatItShows) {
  player.putOwnLevel(1);
  begin(1, 644);
  swipe(placeOf({4, 22}), placeOf({4, 23}));  // it is still coming
  EXPECT_TRUE(shownMask());
  seconds(1);
  swipe(placeOf({2, 20}), placeOf({3, 20}));  // in the dark
  swipe(placeOf({5, 23}), placeOf({4, 23}));  // no match
  waitForRest();
  EXPECT_EQ(GameModelConfig::gameMode()->steps(), 0);
  EXPECT_TRUE(shownMask());
  tap(placeOf({4, 22}));
  tap(placeOf({4, 23}));
  EXPECT_EQ(GameModelConfig::gameMode()->steps(), 1);
  EXPECT_FALSE(shownMask());
  GameField::getInstance().hide();
  seconds(5);
  EXPECT_FALSE(shownMask()) << "the level is closed";
}

// A booster would take the place of the move that is shown, and the darkness would never go.
TEST_F(TutorialTest, TakesNoBoosterInHand) {
  Framework::user().items().parse(
      Value::list({Value::map({{"id", 1}, {"subcode", "gb_pick"}, {"amount", 2}})}));
  Framework::user().setLevel(7);
  GameModelConfig::strongRandomSeed() = CommonVariables::Levels()["7"]["settings"]["seeds"][0].toUint();
  ASSERT_TRUE(player.begin(7));
  const auto button = elementOf(GameField::getInstance().MC(), "booster_panel|booster_1");
  const auto press = [&](PointerInput::Kind kind) {
    device->touches().push({.kind = kind, .position = button->toStage({}), .finger = 1});
    turns(2);
  };
  const auto isInHand = [] { return !!GameField::getInstance().scene()->boosters().activeBooster(); };
  press(PointerInput::Kind::DOWN);  // before the darkness comes
  ASSERT_TRUE(player.waitForBoard());
  seconds(2);
  press(PointerInput::Kind::MOVE);
  press(PointerInput::Kind::UP);
  EXPECT_FALSE(isInHand());
  for (const int index : {0, 1}) {
    ASSERT_TRUE(shownMask());
    tap(button->toStage({}));
    EXPECT_FALSE(isInHand());
    const ShownMove& move = TutorialConfig::getFieldSteps(7, index).front()->move;
    swipe(placeOf(move.from), placeOf(move.to));
    EXPECT_EQ(GameModelConfig::gameMode()->steps(), index + 1);
    waitForRest();
    seconds(2);
  }
  EXPECT_FALSE(shownMask());
  tap(button->toStage({}));
  EXPECT_TRUE(isInHand()) << "it is all his again";
}

TEST_F(TutorialTest, LetsGoOfAMoveThatIsGone) {
  player.putOwnLevel(1);
  begin(1, 644);
  seconds(1);
  ASSERT_TRUE(shownMask());
  GameModelConfig::logic()->useBooster(4, 22, BoosterType::PICK);
  waitForRest();
  EXPECT_FALSE(shownMask());
}

// The next darkness comes before the last one has gone. And she can't stand beside the board meanwhile.
TEST_F(TutorialTest, TheCatIsThereAsLongAsSheSpeaks) {
  const std::filesystem::path purr = "sounds/sounds_sound/purring_cat.mp3";
  if (!std::filesystem::exists(BINARY_DIR / purr)) GTEST_SKIP() << "the content is not built";
  const auto own = device->files().installed.path() / purr;
  std::filesystem::create_directories(own.parent_path());
  std::filesystem::copy_file(BINARY_DIR / purr, own);
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::PURRING_CAT);
  const auto isPurring = [this] {
    for (SoundPlayer::Channel channel = 1; channel < 100; ++channel)
      if (device->sound().isPlaying(channel)) return true;
    return false;
  };
  ASSERT_TRUE(happens(isPurring));
  SoundManager::stopAll();

  begin(3, 7335);
  const auto beside = elementOf<Container>(GameField::getInstance().MC(), "characters|left")->childAt(0);
  seconds(1.5);
  EXPECT_EQ(beside->alpha(), 0);
  tap({30, 300});
  seconds(1.5);
  EXPECT_TRUE(isPurring());
  EXPECT_EQ(beside->alpha(), 0);
  const ShownMove& move = TutorialConfig::getFieldSteps(3, 0).back()->move;
  swipe(placeOf(move.from), placeOf(move.to));
  seconds(0.5);
  EXPECT_FALSE(isPurring());
  EXPECT_EQ(beside->alpha(), 1);
}

TEST_F(TutorialTest, LeavesOthersAlone) {
  begin(3, 90);
  EXPECT_TRUE(shownMask());
  GameModelConfig::logic()->endGame().endGame(EndGameType::END_GAME_WIN);
  EXPECT_FALSE(shownMask()) << "the level is won";
  GameField::getInstance().hide();
  EXPECT_FALSE(shownMask());
  Framework::user().setLevel(5);
  ASSERT_TRUE(player.begin(3));
  ASSERT_TRUE(player.waitForBoard());
  EXPECT_FALSE(shownMask()) << "the player knows it";

  EXPECT_EQ(Tutorial::attractionForBooster(8), "gb_pick");
  EXPECT_EQ(Tutorial::attractionForBooster(9), "");
  Framework::user().setLevel(36);
  EXPECT_EQ(Tutorial::attractionForBooster(8), "");
}

TEST_F(TutorialTest, IsNoPartOfALevelThatIsTriedOut) {
  Framework::user().setLevel(1);
  GameModelConfig::strongRandomSeed() = 644;
  TrialLevel::fromLevel(Content::readLevel(SOURCE_DIR "/tests/content/levels/1.json")["settings"])->install();
  ASSERT_TRUE(player.begin(1));
  ASSERT_TRUE(player.waitForBoard());
  seconds(2);
  EXPECT_FALSE(shownMask());
}

TEST_F(TutorialTest, ShowsAFilmToItsEndOnce) {
  const auto waitForFilm = [&](int level, int attempts) {
    Framework::user().setLevel(level);
    Framework::user().UserLevels.write(level, {.try_to_pass = attempts});
    EXPECT_TRUE(player.begin(level));
    for (int turn = 0; turn < 900 && !player.isOpen(); ++turn) {
      if (const auto film = std::dynamic_pointer_cast<MenuTutorialSB>(PopupManager::current())) return film;
      turns(1);
    }
    return std::shared_ptr<MenuTutorialSB>();
  };
  auto film = waitForFilm(16, 0);
  ASSERT_TRUE(film);
  seconds(5);
  film->onDefault();
  EXPECT_FALSE(film->isClosing()) << "it goes on";
  seconds(2.5);
  EXPECT_FALSE(player.isOpen());
  film->onDefault();
  EXPECT_TRUE(film->isClosing());
  ASSERT_TRUE(player.waitForBoard());
  EXPECT_TRUE(shownMask());
  GameField::getInstance().hide();

  EXPECT_FALSE(waitForFilm(18, 0)) << "not before the second attempt";
  GameField::getInstance().hide();
  film = waitForFilm(18, 1);
  ASSERT_TRUE(film);
  seconds(0.5);
  film->onDefault();
  EXPECT_TRUE(film->isClosing()) << "the player knows it";
}

TEST_F(TutorialTest, LetsTouchesThroughToAWholeNode) {
  const auto target = Framework::stageStarling()->addChild(std::make_shared<Quad>(100, 60));
  target->setPosition(200, 300);
  const auto mask = std::make_shared<TutorialMask>();
  mask->cuteRectByTarget(target, 1.5);
  SceneStarling::showChild(mask);
  mask->show(0);
  seconds(0.5);
  EXPECT_EQ(mask->holes().front(), (Rectangle{175, 285, 150, 90}));
  EXPECT_FALSE(mask->hitTest({180, 290}));
  EXPECT_TRUE(mask->hitTest({170, 290}));
}

TEST_F(TutorialTest, ShowsTheNextPointOfTheMap) {
  const auto point = Framework::stageStarling()->addChild(std::make_shared<Quad>(60, 60));
  std::vector<bool> calls;  // whether the player wants to play
  const auto show = [&](int level, const std::shared_ptr<Node>& node) {
    Tutorial::showRoadPoint(level, node, [&](bool wantsToPlay) { calls.push_back(wantsToPlay); });
  };
  Framework::user().setLevel(2);
  show(3, point);
  show(2, nullptr);
  show(2, point);
  seconds(2);
  EXPECT_EQ(calls, (std::vector{false, false}));
  tap({900, 600});
  EXPECT_EQ(calls, (std::vector{false, false, true}));
  EXPECT_FALSE(shownMask());
}

// What the player sees, saved as frames/tutorial_*.png.
TEST(TutorialPictures, ShowEachKindOfStep) {
  if (!std::filesystem::exists(BINARY_DIR "/packs/dialogs.pack")) GTEST_SKIP() << "the content is not built";
  const struct {
    int width, height;
    std::vector<int> levels;
  } windows[] = {{960, 720, {1, 7}}, {1560, 720, {3, 4, 5, 12, 16}}};
  for (const auto& [width, height, levels] : windows) {
    ScreenRun run(width, height);
    run.addPacks({"ingame", "dialogs"});
    ScreenPlayer player(*run.device);
    for (const int level : levels) {
      Framework::user().setLevel(level);
      ASSERT_TRUE(player.begin(level));
      for (int turn = 0; turn < 300 && !player.isOpen(); ++turn) {
        run.turns(1);
        if (PopupManager::current()) {
          run.seconds(4.5);
          run.look("tutorial_" + std::to_string(level) + "_film");
          break;
        }
      }
      ASSERT_TRUE(player.waitForBoard());
      for (int step = 1; step <= 3; ++step) {
        for (int turn = 0; !shownMask() && turn < 200; ++turn)
          run.turns(1);
        if (!shownMask()) break;
        run.seconds(1.5);
        run.look("tutorial_" + std::to_string(level) + "_" + std::to_string(step));
        if (shownMask()->onTap)
          std::exchange(shownMask()->onTap, nullptr)();
        else
          player.playOn();
      }
      GameField::getInstance().hide();
    }
  }
}

INSTANTIATE_TEST_SUITE_P(, TaughtLevels, testing::Values(1, 2, 3, 4, 5, 7, 12, 16, 17, 18));

}  // namespace
}  // namespace ravelo
