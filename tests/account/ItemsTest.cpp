#include <string>

#include "account/boosters/UserBoosters.h"
#include "account/player/FwUser.h"
#include "account/player/FwUserBingoBoosters.h"
#include "base/Json.h"
#include "engine/TestRun.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/events/ApplicationEventType.h"

namespace ravelo {

namespace {

struct ItemsTest : TestRun, Lifetime {
  void merge(const std::string& json) { items.parse(Json::parse(json)); }
  void wait(int milliseconds) {
    device->handClock()->advance(milliseconds);
    turns(1);
  }
  int now() { return static_cast<int>(device->clock().unixMilliseconds() / 1000); }

  FwUserItems& items = Framework::user().items();
};

TEST_F(ItemsTest, APassRunsOutOnTimeAndOnce) {
  int seconds = 0, ends = 0;
  merge(R"([{"id": 7, "subcode": "unlimited_lives", "enabled": true, "dateExpired": )" +
        std::to_string(now() + 3) + "}]");
  const auto pass = items.getItemBySubCode("unlimited_lives");
  ASSERT_TRUE(pass);
  pass->addEventListener(FwUserItem::TIME_UPDATED, listener([&](const Event&) { ++seconds; }));
  pass->addEventListener(FwUserItem::TIME_ENDED, listener([&](const Event&) { ++ends; }));
  EXPECT_EQ(pass->timeLeft(), 3);
  EXPECT_EQ(pass->timerTimeLeft(), "00:00:03");

  // Another answer half a second later brings something else. The pass keeps its own seconds.
  wait(500);
  merge(R"([{"id": 8, "dateExpired": )" + std::to_string(now() + 100) + "}]");
  wait(500);
  EXPECT_EQ(pass->timeLeft(), 2);
  EXPECT_EQ(seconds, 1);
  EXPECT_FALSE(pass->expired);
  wait(2000);
  EXPECT_TRUE(pass->expired);
  EXPECT_FALSE(pass->enabled);
  wait(1000);
  EXPECT_EQ(ends, 1);

  merge(R"([{"id": 7, "enabled": true, "dateExpired": )" + std::to_string(now() + 60) + "}]");
  EXPECT_FALSE(pass->expired);
  EXPECT_EQ(pass->timeLeft(), 60);

  const int heard = seconds;
  pass->destroy();
  wait(2000);
  EXPECT_EQ(seconds, heard);
}

TEST_F(ItemsTest, AnswersAddAndUpdateButNeverTake) {
  merge(R"([{"id": 1, "code": "powerup", "subcode": "gb_pick", "type": "in_game", "amount": "2"},
            {"id": 2, "code": "powerup", "subcode": "sb_fly", "type": "start", "amount": 1},
            {"id": 3, "code": "powerup", "subcode": "x", "type": "other", "amount": 5}, {"id": 4}, null, 5])");
  merge(R"({"2": {"id": 2, "amount": 4}})");
  EXPECT_EQ(items.list.size(), 4U);
  EXPECT_EQ(items.getItemById(2)->subcode, "sb_fly");
  EXPECT_EQ(Framework::user().PowerUpsCount(), 6);
  EXPECT_EQ(items.count("powerup"), 11);
  EXPECT_FALSE(items.getItemByCodeAndSubcode("powerup", "none"));
}

TEST_F(ItemsTest, ABoosterIsUsedUpHereAndOnTheServer) {
  CommonVariables::PowerUps() = Json::parse(R"([
    {"code": "gb_bomb", "type": "in_game", "allowed_from_level": 25},
    {"code": "gb_pick", "type": "in_game", "allowed_from_level": 8}])");
  merge(R"([{"id": 1, "subcode": "gb_pick", "amount": 1, "allowed_from_level": 3}])");
  std::string counts;
  Framework::addEventListener(ApplicationEventType::CHANGE_BOOSTER_COUNT, listener([&](const Event& event) {
                                counts += event.data["type"].toText() + event.data["amount"].toText();
                              }));
  UserBoosters::init();
  Framework::dispatchEventWith(ApplicationEventType::UPDATE_BOOSTERS_COUNT);
  UserBoosters::deleteBoosterByName("gb_pick");
  UserBoosters::deleteBoosterByName("gb_bomb");  // the player has none
  EXPECT_EQ(counts, "gb_pick1gb_pick0");
  EXPECT_EQ(UserBoosters::getCountByName("gb_pick"), 0);
  EXPECT_EQ(UserBoosters::getNeedLevelBoosterByName("gb_pick"), 3);
  EXPECT_EQ(UserBoosters::getNeedLevelBoosterByName("gb_bomb"), 25);
  EXPECT_EQ(UserBoosters::getNeedLevelBoosterByName("gb_swap"), UserBoosters::NEVER);
  EXPECT_EQ(UserBoosters::getInGameBoosterList().front().name, "gb_pick");
}

TEST(BingoBoostersTest, WhatAListLeavesOutIsUsedUp) {
  FwUserBingoBoosters boosters(
      Json::parse(R"([{"id": 1, "code": "a", "amount": 4}, {"id": 2, "code": "b", "amount": 6}])"));
  boosters.parse(Value());
  EXPECT_EQ(boosters.count(), 10);
  boosters.parse(Json::parse(R"({"x": {"id": "2", "code": "other", "amount": "3"}})"));
  EXPECT_EQ(Json::write(boosters.toObject()),
            R"({"1":{"id":1,"code":"a","amount":0},"2":{"id":2,"code":"b","amount":3}})");
  EXPECT_EQ(boosters.getBingoBoosterByCode("b"), boosters.getBingoBoosterById(2));
  EXPECT_FALSE(boosters.getBingoBoosterByCode("other"));
  boosters.parse(Value::list());
  EXPECT_EQ(boosters.count(), 0);
}

}  // namespace

}  // namespace ravelo
