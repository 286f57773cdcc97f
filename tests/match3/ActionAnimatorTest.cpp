#include <gtest/gtest.h>

#include "match3/actions/ActionAnimator.h"
#include "match3/events/Match3EventDispatcher.h"

namespace ravelo {
namespace {

// Writes down what plays; a step whose record carries an id locks the animator.
struct Player final : IActionProcessor {
  Player(ActionAnimator& a, std::string& l) : animator(a), log(l) {}
  void run(const StepRef& step) override {
    const ActionData& record = step->records().front();
    log += static_cast<char>('0' + record.step);
    if (record.id == 0) return;
    if (record.key == DropActionType::COLLECT_ITEM)
      animator.cascadeAnimationLock(&held);
    else
      animator.stepAnimationLock(&held);
  }
  ActionAnimator& animator;
  std::string& log;
  char held = 0;
};

struct ActionAnimatorTest : testing::Test, Lifetime {
  Match3EventDispatcher events;
  ActionStepPool pool;
  ActionAnimator animator{events};
  std::string log;
  Player* player = nullptr;

  void SetUp() override {
    auto made = std::make_unique<Player>(animator, log);
    player = made.get();
    animator.start(std::move(made));
  }
  StepRef step(int number, bool locks = false, DropActionType key = DropActionType::SWAP) {
    StepRef made = pool.makeStep();
    ActionData& record = made->add(key);
    record.step = static_cast<std::int16_t>(number);
    record.id = locks;
    return made;
  }
  void call(char name) {
    animator.push([this, name] { log += name; });
  }
};

TEST_F(ActionAnimatorTest, RunsWaitingCallsNewestFirst) {
  call('a');
  EXPECT_EQ(log, "a");  // nothing plays: at once
  animator.addAnimationEvents({step(1, true), step(2)});
  call('b');
  call('c');
  EXPECT_EQ(log, "a1");
  animator.stepAnimationUnlock(&player->held);
  EXPECT_EQ(log, "a12cb");
}

TEST_F(ActionAnimatorTest, ForgetsWaitingCallsWhenAsked) {
  animator.callsCleared.addListener(*this, [this] { log += '.'; });
  animator.addAnimationEvents({step(1, true), step(2)});
  call('a');
  animator.clear();
  call('b');
  call('c');
  animator.stepAnimationUnlock(&player->held);
  EXPECT_EQ(log, "12cb.");
}

TEST_F(ActionAnimatorTest, LetsStepsGoOnWhileSomethingFliesToTheGoal) {
  animator.addAnimationEvents({step(1, true, DropActionType::COLLECT_ITEM), step(2)});
  call('a');
  EXPECT_EQ(log, "12");
  EXPECT_FALSE(animator.isEmptyAnimations());
  animator.cascadeAnimationUnlock(&player->held);
  EXPECT_EQ(log, "12a");
}

// The end cascade pushes its next portion above the check that its steps asked for. Without pictures that has
// to come out in the same order.
TEST_F(ActionAnimatorTest, PlaysWithoutPicturesInTheSameOrder) {
  animator.push([this] {
    animator.addAnimationEvent(step(1));
    call('a');
    call('b');
    log += '-';
  });
  EXPECT_EQ(log, "-1ba");
}

TEST_F(ActionAnimatorTest, ForgetsEverythingWhenTheLevelEnds) {
  const StepRef kept = step(1, true);
  animator.addAnimationEvents({kept, step(2)});
  call('a');
  animator.stop();
  animator.stepAnimationUnlock(&player->held);
  animator.addAnimationEvent(step(3));
  EXPECT_EQ(log, "1");
}

TEST(ActionStepPool, LeavesAStepToWhoeverStillHoldsIt) {
  StepRef late;
  {
    ActionStepPool pool;
    pool.basicSpeedFactor = 1.1;
    late = pool.makeStep();
    late->listsOf(late->add(DropActionType::DESTROY))
        .targets.push_back({1, 2, ObjectType::BOMB, ItemColor::RED});
  }
  EXPECT_EQ(late->records()[0].targets()[0].type, ObjectType::BOMB);
  EXPECT_EQ(late->records()[0].speedFactor, 1.1);
}

}  // namespace
}  // namespace ravelo
