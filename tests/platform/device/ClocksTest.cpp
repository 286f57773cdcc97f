/*
 * Drives the three kinds of time by hand: Timers on a HandClock in milliseconds, NextFrame by
 * run(), and FrameClock by advanceTime() in seconds. Callbacks made by note() write into one list,
 * and take() compares and empties it, so order and number of calls are checked together. The rule
 * that recurs is that what a callback adds waits for the next turn, while what it removes no
 * longer comes in this one. The later tests follow tweens through their curves, their targets and
 * the ways they end.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <numbers>
#include <string>
#include <vector>

#include "platform/display/Quad.h"
#include "platform/time/FrameClock.h"
#include "platform/time/NextFrame.h"
#include "platform/time/Timers.h"

namespace ravelo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class ClocksTest : public testing::Test {
 protected:
  auto note(std::string text) {
    return [this, text = std::move(text)] { heard.push_back(text); };
  }
  // Empties the list as well, so each expectation sees just what came since the last one.
  std::vector<std::string> take() { return std::exchange(heard, {}); }

  // Must stay before timers, which is built with it: members are made in the order of their
  // declaration.
  HandClock time;
  Timers timers{time};
  FrameClock clock;
  std::vector<std::string> heard;
  std::shared_ptr<Quad> node = std::make_shared<Quad>(10, 10, WHITE);
};

// Timers

TEST_F(ClocksTest, DueTimersFireEarliestFirstThenInOrderOfCreation) {
  timers.callAfter(30, note("30"));
  timers.callAfter(10, note("10"));
  timers.callAfter(20, note("20 a"));
  timers.callAfter(20, note("20 b"));
  timers.callAfter(0, note("0"));
  timers.callAfter(31, note("31"));
  EXPECT_THAT(heard, IsEmpty());
  time.advance(30);
  timers.run();
  EXPECT_THAT(take(), ElementsAre("0", "10", "20 a", "20 b", "30"));
}

// All three are due in one run. The first cancels the second before its turn, and the timer of 0
// it arms waits for the next run, which keeps a timer that re-arms itself from looping for ever.
// The repeating one is able to cancel itself while it fires.
TEST_F(ClocksTest, TimersCancelAndArmEachOtherFromInside) {
  Timers::Id doomed = 0, own = 0;
  timers.callAfter(1, [&] {
    heard.push_back("first");
    timers.cancel(doomed);
    timers.callAfter(0, note("next turn"));
  });
  doomed = timers.callAfter(2, note("never"));
  own = timers.callEvery(2, [&] {
    heard.push_back("once");
    timers.cancel(own);
  });
  time.advance(5);
  timers.run();
  EXPECT_THAT(take(), ElementsAre("first", "once"));
  time.advance(5);
  timers.run();
  EXPECT_THAT(take(), ElementsAre("next turn"));
}

TEST_F(ClocksTest, AfterALongSleepARepeatingTimerFiresOnceAndKeepsItsRhythm) {
  timers.callEvery(1000, note("tick"));
  // Fires at 1000, then once at 3,601,500 for all the ticks slept through. The rhythm still counts
  // from the start, so the next is due at 3,602,000: nothing after 499 more, a tick after 1 more,
  // and another 1000 later.
  const std::pair<int, int> steps[] = {{999, 0}, {1, 1}, {3'600'500, 1}, {499, 0}, {1, 1}, {1000, 1}};
  for (const auto& [milliseconds, ticks] : steps) {
    time.advance(milliseconds);
    timers.run();
    EXPECT_EQ(take().size(), static_cast<std::size_t>(ticks)) << milliseconds;
  }
}

TEST_F(ClocksTest, NextFrameCallsComeOnceInTheirOrder) {
  NextFrame frame;
  frame.call([&] {
    heard.push_back("first");
    frame.call(note("added inside"));
  });
  frame.call(note("last"));
  frame.run();
  EXPECT_THAT(take(), ElementsAre("first", "last"));
  frame.run();
  EXPECT_THAT(take(), ElementsAre("added inside"));
  frame.run();
  EXPECT_THAT(take(), IsEmpty());
}

// The frame clock

TEST_F(ClocksTest, WhatIsDueInOneFrameComesInOrderOfAddition) {
  clock.tween(*node, 0.3)->to(Property::X, 5).onComplete(note("match"));
  clock.delayCall(0.3, note("destroy"));
  clock.tween(*node, 0.1)->delay(0.2).onComplete(note("late tween"));
  clock.delayCall(0.1, note("short"));
  for (int frame = 0; frame < 2; ++frame)
    clock.advanceTime(0.1);
  EXPECT_THAT(take(), ElementsAre("short"));
  clock.advanceTime(0.1);
  EXPECT_THAT(take(), ElementsAre("match", "destroy", "late tween"));
}

TEST_F(ClocksTest, AClockMayChangeWhileItAdvances) {
  std::shared_ptr<DelayedCall> removed;
  clock.delayCall(0, [&] {
    heard.push_back("first");
    clock.remove(removed);
    clock.delayCall(0, note("starts next frame"));
  });
  removed = clock.delayCall(0, note("never"));
  clock.delayCall(0, note("last"));
  // A delay of 0 doesn't call at once, but in the next advanceTime().
  EXPECT_THAT(heard, IsEmpty());
  clock.advanceTime(1);
  EXPECT_THAT(take(), ElementsAre("first", "last"));
  clock.advanceTime(0);
  EXPECT_THAT(take(), ElementsAre("starts next frame"));
}

// Frames of a real clock are never all of one length.
TEST_F(ClocksTest, EightFramesAreEightFramesHoweverTheClockShakes) {
  constexpr double FRAME = 1.0 / 30;
  double last = 0;
  for (int step = 0; step < 100; ++step) {
    bool isOver = false;
    node->setX(0);
    clock.tween(*node, 8 * FRAME)->to(Property::X, 64);
    clock.delayCall(8 * FRAME, [&] { isOver = true; });
    for (int frame = 1; frame <= 8; ++frame) {
      EXPECT_FALSE(isOver) << step << " after " << frame;
      // Each frame comes up to 2 ms late, and the lateness of the one before is taken off, so
      // errors don't pile up. Over eight frames the sum is 8 * FRAME plus the last lateness minus
      // the one before the first: up to 2 ms too short or too long. Ending after exactly eight
      // needs a clock that forgives this.
      const double late = 0.002 * std::abs(std::sin(step * 8 + frame));
      clock.advanceTime(FRAME + late - std::exchange(last, late));
    }
    EXPECT_TRUE(isOver) << step;
    EXPECT_EQ(node->x(), 64) << step;
  }
}

TEST_F(ClocksTest, ADelayedCallCanBeStartedAnewAndPutBack) {
  const auto call = std::make_shared<DelayedCall>(1, note("x"));
  clock.add(call);
  // Adding it a second time changes nothing: it is heard once.
  clock.add(call);
  clock.advanceTime(0.9);
  // Counts from zero again, so the call comes 1 second after this and not at 1.0. Once it has
  // fired it is off the clock, and adding it back starts a full second anew.
  call->restart();
  clock.advanceTime(0.9);
  EXPECT_THAT(take(), IsEmpty());
  clock.advanceTime(0.1);
  EXPECT_THAT(take(), ElementsAre("x"));
  EXPECT_FALSE(call->isOnClock());
  clock.add(call);
  clock.advanceTime(1);
  EXPECT_THAT(take(), ElementsAre("x"));
}

TEST_F(ClocksTest, AnExceptionIsReportedOnceAndEverythingElseGoesOn) {
  int reports = 0;
  clock.setGuard(Guard([&](std::exception_ptr) { ++reports; }));
  // With a duration of 0 the tween is over in its first frame. Its completion has to come although
  // its update threw, and the second frame shows that neither thrower is tried again.
  clock.tween(*node, 0)
      ->onUpdate([](double) { throw std::runtime_error("update"); })
      .onComplete(note("the lock is released"));
  clock.delayCall(0, [] { throw std::runtime_error("call"); });
  clock.delayCall(0, note("last"));
  clock.advanceTime(0.1);
  clock.advanceTime(0.1);
  EXPECT_THAT(take(), ElementsAre("the lock is released", "last"));
  EXPECT_EQ(reports, 2);
}

// Tweens

TEST_F(ClocksTest, TweensWalkTheirCurve) {
  struct Case {
    const char* name;
    int runs;
    bool reverse;
    double delay;
    std::vector<double> steps;  // x after each quarter of a second
  };
  // From 0 to 16 in one second, by the cube of time.
  const Case cases[] = {
      {"plain", 1, false, 0, {0.25, 2, 6.75, 16, 16}},
      {"delayed", 1, false, 0.5, {0, 0, 0.25, 2, 6.75, 16}},
      {"twice", 2, false, 0, {0.25, 2, 6.75, 0, 0.25, 2, 6.75, 16, 16}},
      {"there and back", 2, true, 0, {0.25, 2, 6.75, 16, 6.75, 2, 0.25, 0, 0}},
      {"without end", 0, true, 0, {0.25, 2, 6.75, 16, 6.75, 2, 0.25, 0, 0.25, 2}},
  };
  for (const Case& expected : cases) {
    node->setX(0);
    int completions = 0;
    clock.tween(*node, 1, Ease::IN)
        ->to(Property::X, 16)
        .delay(expected.delay)
        .repeat(expected.runs, expected.reverse)
        .onComplete([&] { ++completions; });
    for (const double x : expected.steps) {
      clock.advanceTime(0.25);
      EXPECT_NEAR(node->x(), x, 1e-9) << expected.name;
    }
    EXPECT_EQ(completions, expected.runs == 0 ? 0 : 1) << expected.name;
    clock.removeTweens(*node);
  }
}

TEST_F(ClocksTest, ATweenStartsFromWhatItFindsWhenItBegins) {
  // The start is read after the delay and after onStart, which replaces the -7 set meanwhile by
  // 50. At 1.5 the tween is halfway from 50 to 100, at 75. A from() sets its first value at once
  // instead.
  clock.tween(*node, 1)->to(Property::X, 100).delay(1).onStart([&] { node->setX(50); });
  clock.tween(*node, 2)->from(Property::ALPHA, 0, 1);
  EXPECT_EQ(node->alpha(), 0);  // nothing flashes up
  node->setX(-7);
  clock.advanceTime(1.5);
  EXPECT_DOUBLE_EQ(node->x(), 75);
  EXPECT_DOUBLE_EQ(node->alpha(), 0.75);
}

TEST_F(ClocksTest, ATweenTurnsFurtherThanTheNodeCanTell) {
  // 8 pi in 4 seconds is a quarter turn each quarter of a second. Comparing cosines accepts a
  // rotation that the node has brought back into one turn; the tween itself must not lose the
  // whole turns.
  clock.tween(*node, 4)->to(Property::ROTATION, 8 * std::numbers::pi);
  for (int quarter = 1; quarter <= 4 * 4; ++quarter) {
    clock.advanceTime(0.25);
    EXPECT_NEAR(std::cos(node->rotation()), std::cos(quarter * std::numbers::pi / 2), 1e-6) << quarter;
  }
}

TEST_F(ClocksTest, OtherNumbersOfATargetMove) {
  struct Progress : Lifetime {
    int percent = 5;
    double height = 0, written = 0;
  } progress;
  const auto tween = clock.tween(progress, 5);
  tween->to(progress.percent, 30)
      .to(progress.height, 1)
      .to([] { return 2.0; }, [&](double value) { progress.written = value; }, 4);
  // 1.19 of 5 seconds is 0.238 of the way. percent is 5 + 25 * 0.238 = 10.95 and loses its
  // fraction as an int; written goes from 2 to 4 and stands at 2.476.
  clock.advanceTime(1.19);
  EXPECT_EQ(progress.percent, 10);  // 10.95
  EXPECT_DOUBLE_EQ(progress.height, 0.238);
  EXPECT_DOUBLE_EQ(progress.written, 2.476);
  // A Property belongs to a node, and this target is none.
  EXPECT_THROW(tween->to(Property::X, 1), std::logic_error);
}

// A tween whose target goes away still completes, so whoever waits for it goes on. Taken off the
// clock, or with its owner silenced, it ends without a word. Either way it leaves the clock and no
// longer moves the node.
TEST_F(ClocksTest, HowATweenEnds) {
  struct Owner : Lifetime {};
  struct Case {
    const char* name;
    bool completes;
    std::function<void(Tween&, Owner&)> end;
  };
  const Case cases[] = {
      {"by itself", true, [](Tween&, Owner&) {}},
      {"its target is gone", true, [this](Tween&, Owner&) { node.reset(); }},
      {"its target was disposed", true, [this](Tween&, Owner&) { node->dispose(); }},
      {"by handle", false, [this](Tween& tween, Owner&) { clock.remove(&tween); }},
      {"with its target's", false, [this](Tween&, Owner&) { clock.removeTweens(*node); }},
      {"with its owner", false, [](Tween&, Owner& owner) { owner.silence(); }},
  };
  for (const Case& expected : cases) {
    // A new node for each case, since the one before may have been reset or disposed.
    node = std::make_shared<Quad>(10, 10, WHITE);
    Owner owner;
    const auto tween = clock.tween(*node, 1);
    tween->to(Property::X, 1).ownedBy(owner).onComplete(note("complete"));
    clock.advanceTime(0.5);
    expected.end(*tween, owner);
    const double x = node ? node->x() : 0;
    clock.advanceTime(1);
    EXPECT_EQ(take().size(), expected.completes ? 1u : 0u) << expected.name;
    EXPECT_FALSE(tween->isOnClock()) << expected.name;
    if (node && expected.name != std::string("by itself")) {
      EXPECT_EQ(node->x(), x) << expected.name;
    }
  }
}

TEST_F(ClocksTest, ATweenWithoutEndLeavesWithItsTarget) {
  const auto tween = clock.tween(*node, 1);
  tween->to(Property::X, 1).repeat(0);
  clock.advanceTime(5);
  EXPECT_TRUE(tween->isOnClock());
  // Completion can't end an endless tween, so the loss of its target must, at the next advance.
  node.reset();
  clock.advanceTime(0.1);
  EXPECT_FALSE(tween->isOnClock());
}

TEST_F(ClocksTest, Curves) {
  struct Case {
    Ease curve;
    double quarter, half, threeQuarters;
  };
  const Case cases[] = {
      {Ease::LINEAR, 0.25, 0.5, 0.75},
      {Ease::IN, 0.015625, 0.125, 0.421875},
      {Ease::OUT, 0.578125, 0.875, 0.984375},
      {Ease::IN_OUT, 0.0625, 0.5, 0.9375},
      {Ease::OUT_IN, 0.4375, 0.5, 0.5625},
      {Ease::IN_BACK, -0.06413656, -0.0876975, 0.18259031},
      {Ease::OUT_BACK, 0.81740969, 1.0876975, 1.06413656},
      {Ease::OUT_ELASTIC, 0.91161165, 1.015625, 1.00552427},
      {Ease::OUT_BOUNCE, 0.47265625, 0.765625, 0.97265625},
      {Ease::IN_BOUNCE, 0.02734375, 0.234375, 0.52734375},
  };
  for (const Case& expected : cases) {
    const int name = static_cast<int>(expected.curve);
    // The ends are compared exactly, without a tolerance, so that a tween lands on its target
    // value. In between, the back and elastic curves may leave the range from 0 to 1.
    EXPECT_EQ(ease(expected.curve, 0), 0) << name;
    EXPECT_NEAR(ease(expected.curve, 0.25), expected.quarter, 1e-8) << name;
    EXPECT_NEAR(ease(expected.curve, 0.5), expected.half, 1e-8) << name;
    EXPECT_NEAR(ease(expected.curve, 0.75), expected.threeQuarters, 1e-8) << name;
    EXPECT_EQ(ease(expected.curve, 1), 1) << name;
  }
  // At 0.5 the weights are 1, 3, 3 and 1 eighths: 0 + 3 + 6 + 8 = 17.
  EXPECT_DOUBLE_EQ(bezier(0, 8, 16, 64, 0.5), 17);
}

}  // namespace
}  // namespace ravelo
