#include <string>

#include "account/player/FwUser.h"
#include "account/wheel/WheelController.h"
#include "base/Json.h"
#include "engine/TestRun.h"
#include "engine/core/Framework.h"
#include "engine/settings/Settings.h"
#include "engine/transport/Time.h"

namespace ravelo {

namespace {

struct WheelTest : TestRun, Lifetime {
  WheelTest() {
    Time::initialize();
    user.setLevel(WheelController::AVAILABLE_FROM_LEVEL);
    wheel.updateSignal.addListener(*this, [this] { ++freeSpins; });
  }
  void say(const std::string& record) { wheel.setWheelInfo(Json::parse(R"({"wheel": )" + record + "}")); }
  void wait(int seconds) {
    device->handClock()->advance(std::int64_t{seconds} * 1000);
    turns(2);
  }
  std::string in(int seconds) { return std::to_string(static_cast<int>(Time::serverUnixTime()) + seconds); }

  FwUser& user = Framework::user();
  WheelController& wheel = WheelController::instance();
  int freeSpins = 0;
};

TEST_F(WheelTest, ATurnIsFreeWhenItsTimeHasComeOrTheServerSaysSo) {
  EXPECT_FALSE(wheel.hasFreeSpin());  // nobody knows
  say(R"({"active": 1, "wheel_price_stop": 10, "next_free_spin_time": )" + in(90) +
      R"(, "rewards_list": {"free": [{"type": "booster", "booster_type": "gb_pick", "count": 2}],
                            "buy": [{"type": "jackpot", "money": 500}]}})");
  EXPECT_EQ(wheel.timeToFreeSpin(), 90);
  EXPECT_EQ(wheel.getPriceStop(), 10);
  EXPECT_EQ(wheel.getRewardsList().at(0).name, "coins");
  EXPECT_EQ(wheel.getRewardsList().at(0).count, 500);

  say(R"({"nextStopIsFree": "1", "wheel_price_stop": null})");
  EXPECT_EQ(wheel.getPriceStop(), 0);
  EXPECT_EQ(wheel.getRewardsList().at(0).name, "gb_pick");
  say(R"({"nextStopIsFree": 2})");
  EXPECT_EQ(wheel.getPriceStop(), 10);

  for (int step = 0; step < 3; ++step)
    wait(60);
  EXPECT_TRUE(wheel.hasFreeSpin());
  EXPECT_EQ(freeSpins, 1);
}

TEST_F(WheelTest, OpensByItselfOnceADayForThoseWhoMayTurnIt) {
  say(R"({"nextStopIsFree": 1})");
  EXPECT_FALSE(wheel.tryShowPopup());  // it is switched off
  say(R"({"active": true})");
  user.setLevel(7);
  EXPECT_FALSE(wheel.tryShowPopup());
  user.setLevel(8);
  EXPECT_TRUE(wheel.tryShowPopup());
  EXPECT_FALSE(wheel.tryShowPopup());
  wait(86400);
  EXPECT_TRUE(wheel.tryShowPopup());
}

TEST_F(WheelTest, CostsNothingWithoutAServer) {
  Settings::MOBILE() = Settings::OFFLINE_BEHAVIOUR() = true;
  say(R"({"wheel_price_stop": 10, "next_free_spin_time": )" + in(90) + "}");
  user.Money = 25;
  int refusals = 0;
  wheel.errorSetSlotWinSignal.addListener(*this, [&] { ++refusals; });
  wheel.stop();
  EXPECT_TRUE(happens([&] { return refusals == 1; }));
  EXPECT_EQ(user.Money(), 25);
}

TEST_F(WheelTest, APrizeComesOnceTheWheelHasShownIt) {
  int prizes = 0, sectors = 0;
  wheel.completeSetSlotWinSignal.addListener(*this, [&] { sectors += wheel.lastWinSlotId(); });
  const auto turn = [&](const char* answer) { wheel.setWheelInfo(Json::parse(answer), [&] { ++prizes; }); };
  turn(R"({"wheel": {"wheel_id": 3, "wheel_reward": {"type": "unlimited_lives", "count": 2}}})");
  EXPECT_EQ(sectors, 3);
  EXPECT_EQ(wheel.getReward().count, 2);
  EXPECT_EQ(prizes, 0);
  wheel.updateUserForReward();
  wheel.updateUserForReward();
  EXPECT_EQ(prizes, 1);

  turn(R"({"wheel": {"wheel_id": 4}})");
  say("{}");  // a newer account already holds the prize
  wheel.updateUserForReward();
  EXPECT_EQ(prizes, 1);
  EXPECT_EQ(wheel.lastWinSlotId(), -1);

  for (const auto* broken :
       {R"({})", R"({"wheel": 7})", R"({"wheel": {"wheel_id": 99, "rewards_list": "x"}})"})
    turn(broken);
  EXPECT_EQ(sectors, 3 + 4);
  EXPECT_TRUE(wheel.getRewardsList().empty());
}

}  // namespace

}  // namespace ravelo
