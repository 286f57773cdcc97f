#include <algorithm>
#include <string>

#include "account/lives/Lives.h"
#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "base/Json.h"
#include "engine/TestRun.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/events/ApplicationEventType.h"
#include "engine/settings/Settings.h"
#include "engine/transport/Time.h"

namespace ravelo {

namespace {

struct LivesTest : TestRun, Lifetime {
  LivesTest() {
    Time::initialize();
    Settings::MOBILE() = true;
    Framework::addEventListener(ApplicationEventType::CHANGE_LIVES_COUNT,
                                listener([this](const Event&) { ++gains; }));
  }
  int now() const { return static_cast<int>(Time::serverUnixTime()); }
  void wait(int seconds) {
    device->handClock()->advance(std::int64_t{seconds} * 1000);
    turns(1);
  }

  FwUser& user = Framework::user();
  Lives& lives = Lives::instance();
  int gains = 0;
};

TEST_F(LivesTest, GrowBackByWholePeriods) {
  constexpr int PERIOD = 1800;
  const struct {
    int lives, seconds, livesThen, secondsLeft, gains;
  } cases[] = {
      {3, 2 * PERIOD + 100, 5, 0, 1},         // both at once, told once
      {4, PERIOD, 5, 0, 1},                   // exactly one period is enough
      {2, 100, 2, PERIOD - 100, 0},           //
      {1, PERIOD + 100, 2, PERIOD - 100, 1},  // what has passed of the next period counts
      {5, 9 * PERIOD, 5, 0, 0},               //
      {0, 2'000'000'000, 5, 0, 1},            // nobody waits while they are counted
  };
  for (const auto& [count, seconds, livesThen, secondsLeft, gained] : cases) {
    SCOPED_TRACE(std::to_string(count) + " lives, " + std::to_string(seconds) + " seconds");
    gains = 0;
    user.Life = count;
    user.LifeTime = now() + 1 - seconds;
    wait(1);
    EXPECT_EQ(lives.count(), livesThen);
    EXPECT_EQ(lives.timeLeft(), secondsLeft);
    EXPECT_EQ(gains, gained);
  }
}

TEST_F(LivesTest, AreThereForPanelsAtEverySecondThatCounts) {
  int shown = 0;
  lives.changed.addListener(*this, [&] { ++shown; });
  wait(1);
  EXPECT_EQ(shown, 0);  // they are full
  lives.take();
  EXPECT_EQ(lives.count(), 4);
  EXPECT_EQ(lives.timeLeft(), 1800);
  EXPECT_EQ(shown, 1);
  for (int second = 0; second < 3; ++second)
    wait(1);
  EXPECT_EQ(shown, 4);
  EXPECT_EQ(lives.timeLeft(), 1797);
}

TEST_F(LivesTest, AWonLevelGivesItsLifeBackOnce) {
  for (const int count : {5, 1, 0}) {
    user.Life = count;
    lives.take();
    EXPECT_EQ(lives.count(), std::max(count - 1, 0));
    lives.giveBack();
    lives.giveBack();
    EXPECT_EQ(lives.count(), count);
  }
}

// An account names the lives before the time from which the next one grows.
TEST_F(LivesTest, AnAccountGivesNoneBackByMistake) {
  user.LifeTime = now() - 100'000;
  CommonVariables::MainApp().updateUserFW(Value::map({{"Lives", 3}, {"LifeTime", now()}}));
  wait(1);
  EXPECT_EQ(lives.count(), 3);
}

TEST_F(LivesTest, APassLetsThePlayerPlayWithoutAny) {
  user.Life = 0;
  user.LifeTime = now();
  EXPECT_FALSE(lives.hasLives());
  user.items().parse(Value::list({Value::map(
      {{"id", 1}, {"subcode", "unlimited_lives"}, {"enabled", true}, {"dateExpired", now() + 60}})}));
  EXPECT_TRUE(lives.hasLives() && lives.isUnlimited());
  EXPECT_EQ(lives.timeLeft(), 60);
  lives.take();
  EXPECT_EQ(lives.count(), 0);
  wait(60);
  EXPECT_FALSE(lives.hasLives());
  EXPECT_EQ(lives.timeLeft(), 1800 - 60);

  // Another pass has an id of its own.
  user.items().parse(Value::list({Value::map(
      {{"id", 2}, {"subcode", "unlimited_lives"}, {"enabled", true}, {"dateExpired", now() + 60}})}));
  EXPECT_TRUE(lives.hasLives());
}

}  // namespace

}  // namespace ravelo
