#include <gtest/gtest.h>

#include <stdexcept>
#include <vector>

#include "board/actions/AnimatedGame.h"
#include "match3/GoldenGames.h"
#include "ui/UiTest.h"

namespace ravelo {
namespace {

// No pack is loaded here: every picture and sound is missing, and nothing may depend on them.
class AnimatedGoldenGames : public UiTest, public testing::WithParamInterface<GoldenGame> {};

TEST_P(AnimatedGoldenGames, EndAsThePlainOnes) {
  AnimatedGame screen(*device, GetParam().rows);
  GetParam().prepare(screen.game);
  screen.start();
  screen.game.settle();
  SeededRand random(1);
  do {
    ASSERT_TRUE(screen.waitForRest());
    ASSERT_NO_FATAL_FAILURE(screen.expectSameDrops());
  } while (GetParam().play(screen.game, random));
  EXPECT_EQ(outcome(screen.game), GetParam().end);
}

// Drops vanish from the screen, as after a fault somewhere: the game comes out the same.
TEST_P(AnimatedGoldenGames, GoOnWhereViewsAreMissing) {
  AnimatedGame screen(*device, GetParam().rows);
  GetParam().prepare(screen.game);
  screen.start();
  screen.game.settle();
  SeededRand random(1), faults(2);
  do {
    for (int turn = 0; screen.isPlaying(); ++turn) {
      const int cell = static_cast<int>(faults.nextInt(81));
      if (turn % 10 == 0) screen.views.field().removeDropFromCell(cell % 9, cell / 9);
      ASSERT_LT(turn, 120 * Device::FRAMES_PER_SECOND);
      turns(1);
    }
  } while (GetParam().play(screen.game, random));
  EXPECT_EQ(outcome(screen.game), GetParam().end);
}

INSTANTIATE_TEST_SUITE_P(, AnimatedGoldenGames, testing::ValuesIn(golden::GAMES),
                         [](const auto& game) { return std::string(game.param.name); });

// The records that a level can write, over cells where nothing is to be seen.
std::vector<ActionData> everyRecord() {
  using enum ObjectType;
  using enum DropActionType;
  std::vector<ActionData> records;
  const auto add = [&records](DropActionType key, ObjectType type, MixType mix = MixType::NONE) {
    ActionData& record = records.emplace_back();
    record.key = key;
    record.type = type;
    record.mix = mix;
    record.color = ItemColor::RED;
    record.step = 1;
    record.score = 60;
    record.fromX = record.toX = record.toY = 2;
    record.target = {2, 1, type, ItemColor::RED};
  };
  for (std::size_t key = 0; key < DROP_ACTION_TYPE_NAMES.size(); ++key)
    add(static_cast<DropActionType>(key), HORIZONTAL, MixType::DOUBLE_STRIPE);
  for (const ObjectType type : {DEFAULT, VERTICAL, BOMB, CHARGED_BIG_BOMB, COLOR_BOMB, FLY, PAINT, ICE_BLOCK})
    add(DESTROY, type);
  for (const ObjectType type : {DEFAULT, BOMB})
    add(FIRE_FLY_DIVE, type);
  for (std::size_t mix = 0; mix < static_cast<std::size_t>(MixType::NONE); ++mix)
    add(MIX, NONE, static_cast<MixType>(mix));
  for (ActionData& record : records) {
    if (record.key == SPAWN_DUST) record.type = ObjectType::DUST;
    if (record.key == SPAWN_VINE) record.type = VINE_2;
    if (record.key == SPAWN_CLOUD || record.key == GROW_CLOUD) record.type = WHITE_STORM_1;
  }
  return records;
}

// No drop, no blocker, no picture, no sound, and a goal panel that is missing or fails.
class BareGame : public AnimatedGame {
 public:
  BareGame(Device& device, bool isBroken)
      : AnimatedGame(device, {"----", "----", "----", "----"}), _isBroken(isBroken) {}
  std::shared_ptr<Node> goalIcon(std::string_view) override {
    if (_isBroken) throw std::runtime_error("no goal panel");
    return nullptr;
  }

 private:
  bool _isBroken;
};

class LockedSteps : public UiTest {};

TEST_F(LockedSteps, EndAndCountWhateverIsMissing) {
  for (const bool isBroken : {false, true}) {
    for (const ActionData& record : everyRecord()) {
      BareGame screen(*device, isBroken);
      screen.start();
      const StepRef step = screen.game.level->steps().makeStep();
      ActionData& copy = step->add(record.key);
      copy = record;
      ActionLists& lists = step->listsOf(copy);
      lists.targets = {{1, 1, ObjectType::HORIZONTAL, ItemColor::RED},
                       {3, 3, ObjectType::BOMB, ItemColor::RED}};
      lists.ptTargets = lists.shuffleFrom = lists.shuffleTo = {{1, 1}, {3, 3}};
      lists.cellsData = {{1, 1, Direction::DOWN}};
      screen.game.level->animator().addAnimationEvent(step);
      EXPECT_TRUE(screen.waitForRest());
      EXPECT_EQ(screen.game.level->gameMode().score(), record.score)
          << nameOf(record.key) << " " << nameOf(record.type) << " " << static_cast<int>(record.mix);
    }
  }
}

// Whatever is in the air when the player leaves, nothing of it reaches the next level.
class ClosedLevels : public UiTest {};

TEST_F(ClosedLevels, LeaveNothingBehind) {
  SeededRand random(7);
  for (std::uint32_t level = 0; level < 200; ++level) {
    const GoldenGame& golden = golden::GAMES[level % std::size(golden::GAMES)];
    AnimatedGame screen(*device, golden.rows);
    golden.prepare(screen.game);
    screen.start(level + 1);
    screen.game.settle();
    for (int turnsLeft = static_cast<int>(random.nextInt(400)); turnsLeft > 0; --turnsLeft) {
      if (!screen.isPlaying()) golden.play(screen.game, random);
      turns(1);
    }
    screen.close();
    const int score = screen.game.level->gameMode().score();
    turns(static_cast<int>(random.nextInt(60)));
    ASSERT_EQ(screen.game.level->gameMode().score(), score);
    ASSERT_EQ(Framework::stageStarling()->childCount(), 0);
  }
}

}  // namespace
}  // namespace ravelo
