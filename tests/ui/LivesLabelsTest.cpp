#include <gtest/gtest.h>

#include "UiTest.h"
#include "account/player/FwUser.h"
#include "platform/text/TextField.h"
#include "ui/text/TimerLife.h"

namespace ravelo {
namespace {

using LivesLabelsTest = UiTest;

TEST_F(LivesLabelsTest, FollowThePlayerUntilTheyAreStopped) {
  const auto one = std::make_shared<TextField>(Framework::fonts(), 100, 40);
  const auto other = std::make_shared<TextField>(Framework::fonts(), 100, 40);
  const auto texts = [&] { return one->text() + other->text(); };
  auto& lives = Framework::user().Life;
  lives = 4;
  TimerLife::initTimerText(one, nullptr);
  TimerLife::initTimerText(other, nullptr);
  lives = 3;
  EXPECT_EQ(texts(), "33");
  TimerLife::removeTimerText(other, nullptr);
  lives = 2;
  EXPECT_EQ(texts(), "23");
  TimerLife::pause();
  lives = 1;
  EXPECT_EQ(texts(), "23");
  TimerLife::initTimerText(other, nullptr);
  EXPECT_EQ(texts(), "11");
  TimerLife::stopTimer();
  lives = 2;
  TimerLife::initTimerText(other, nullptr);
  EXPECT_EQ(texts(), "12");
}

}  // namespace
}  // namespace ravelo
