#include <memory>
#include <string>

#include "account/player/FwUser.h"
#include "account/wheel/WheelController.h"
#include "base/Json.h"
#include "engine/TestRun.h"
#include "engine/core/Framework.h"
#include "engine/settings/Settings.h"

namespace ravelo {

namespace {

struct AccountTest : TestRun {
  void apply(std::string_view account) { FwUser::updateUser(Json::parse(account), *user); }
  const std::shared_ptr<FwUser> user = std::make_shared<FwUser>();
};

TEST_F(AccountTest, WhereTwoKeysNameOneThingTheLaterCounts) {
  apply(R"({"coins": 20, "Money": 10, "level": 6, "Level": 4, "InvitedFriends": 0, "isActivePayer": "1"})");
  EXPECT_EQ(user->Money(), 20);
  EXPECT_EQ(user->Level(), 6);
  EXPECT_EQ(user->InvitedFriends(), "0");
  EXPECT_TRUE(user->IsActivePayer());
  apply(R"({"isActivePayer": 2})");
  EXPECT_FALSE(user->IsActivePayer());
  EXPECT_EQ(user->Level(), 6);
}

TEST_F(AccountTest, LivesNeverComeBackLater) {
  apply(R"({"LifeTime": 2000})");
  apply(R"({"LifeTime": 1000})");
  EXPECT_EQ(user->LifeTime(), 2000);
}

TEST_F(AccountTest, VolumesComeAsText) {
  apply(R"({"soundLevel": "{\"sounds\": \"40\", \"voice\": \"50\", \"music\": \"60\"}"})");
  EXPECT_EQ(user->soundLevel(), 40);
  EXPECT_EQ(user->voiceLevel(), 50);
  EXPECT_EQ(user->musicLevel(), 60);
  apply(R"({"soundLevel": "70"})");
  EXPECT_EQ(user->soundLevel(), 70);
  for (const auto* broken :
       {R"({"soundLevel": "{loud", "Level": 3})", R"({"soundLevel": "{\"sounds\": 1}"})"})
    apply(broken);
  EXPECT_EQ(user->soundLevel(), 70);
  EXPECT_EQ(user->musicLevel(), 60);
  EXPECT_EQ(user->Level(), 3);
}

TEST_F(AccountTest, ANewAccountTellsItsFirstCoins) {
  apply(R"({"Money": 30, "countBoosters": 2})");
  EXPECT_FALSE(user->Registration());
  EXPECT_EQ(user->countBooster(), 0);
  apply(R"({"is_registr": 0, "countBoosters": 2})");
  EXPECT_TRUE(user->Registration());
  EXPECT_EQ(user->firstBonusCount(), 30);
  EXPECT_EQ(user->countBooster(), 2);
}

TEST_F(AccountTest, AGuestIsCalledAfterTheId) {
  user->setExternalID("guest42|gst");
  apply(R"({"firstName": "Ada"})");
  EXPECT_EQ(user->FirstName(), "Guest 42|gst");
  user->setExternalID("guestguest|gst");
  apply("{}");
  EXPECT_EQ(user->FirstName(), "Guest ");
}

TEST_F(AccountTest, WhatTheDeviceKnowsBetterStays) {
  user->useLocalMoney = true;
  apply(R"({"Money": 9, "coins": 9, "Lives": 2})");
  EXPECT_EQ(user->Money(), 0);
  EXPECT_EQ(user->Life(), 2);
}

TEST_F(AccountTest, TheWheelSeesTheRecordAlreadyUpdated) {
  double coins = 0;
  auto& player = Framework::user();
  auto& wheel = WheelController::instance();
  wheel.completeSetSlotWinSignal.addListener(
      *user, [&] { coins = wheel.lastWinSlotId() == 5 ? player.Money() : -1; });
  FwUser::updateUser(Json::parse(R"({"wheel": {"wheel_id": 5}, "Money": 8})"), player);
  EXPECT_EQ(coins, 8);
}

// Each of these once cost a player their level, their coins or their login.
TEST_F(AccountTest, ABrokenAccountLeavesWhatThePlayerHas) {
  apply(R"({"ExternalID": "77|gst", "AuthKey": "key", "Money": 30, "Level": 4, "Lives": 3,
            "UserLevels": {"1": {"star": 3}}, "firstName": "Ada"})");
  const std::string broken[] = {"null", R"("")",      "{}",
                                "[]",   "{\"x\": 1}", "\"" + std::string(100000, 'x') + "\""};
  for (const auto& value : broken)
    for (const auto* key : {"ExternalID", "AuthKey", "Money", "coins", "Level", "level", "Lives",
                            "UserLevels", "currentWorld", "items"}) {
      if ((value == "[]" || value[0] == '{') && std::string_view(key) == "UserLevels") continue;
      apply("{\"" + std::string(key) + "\": " + value + "}");
    }
  EXPECT_EQ(user->ExternalID(), "77|gst");
  EXPECT_EQ(user->AuthKey(), "key");
  EXPECT_EQ(user->Money(), 30);
  EXPECT_EQ(user->Level(), 4);
  EXPECT_EQ(user->Life(), 3);
  EXPECT_EQ(user->currentWorld(), 1);
  EXPECT_EQ(user->UserLevels[1].star, 3);

  apply(R"({"Money": 1e308, "Lives": -5, "Level": -3, "firstName": {"a": 1}})");
  EXPECT_LT(user->Money(), 1e15);
  EXPECT_EQ(user->Life(), 0);
  EXPECT_EQ(user->Level(), 4);
  EXPECT_EQ(user->FirstName(), "Ada");
}

}  // namespace

}  // namespace ravelo
