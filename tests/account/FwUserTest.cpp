#include <memory>
#include <string>
#include <vector>

#include "account/player/FwUser.h"
#include "engine/TestRun.h"
#include "engine/core/Framework.h"
#include "engine/level/LocationList.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/storage/DeviceSettingsManager.h"

namespace ravelo {

namespace {

struct FwUserTest : TestRun, Lifetime {
  FwUserTest() {
    user->addEventListener(
        FwUser::EVENT_VALUE_CHANGED, listener([this](const Event& event) {
          changes.push_back(event.data["field"].toText() + "=" + event.data["value"].toText());
        }));
  }
  std::vector<std::string> takeChanges() { return std::exchange(changes, {}); }

  const std::shared_ptr<FwUser> user = std::make_shared<FwUser>();
  std::vector<std::string> changes;
};
using Changes = std::vector<std::string>;

TEST_F(FwUserTest, TellsOfRealChangesOnly) {
  user->Life = 5;
  EXPECT_EQ(takeChanges(), Changes{});
  user->Life = 4;
  EXPECT_EQ(takeChanges(), Changes{"Life=4"});
  user->Money = -3;
  EXPECT_EQ(takeChanges(), Changes{});
  user->Money = 7;
  user->Money = -3;
  EXPECT_EQ(takeChanges(), (Changes{"Money=7", "Money=0"}));
  user->clearData();
  user->clearData();
  EXPECT_EQ(takeChanges(), Changes{"AgeRange="});
}

TEST_F(FwUserTest, AnIdentityIsAnIdAndANetwork) {
  EXPECT_EQ(user->ExternalID(), "000000000000000|");
  user->setExternalID("12|fb");
  EXPECT_EQ(takeChanges(), (Changes{"ExternalID=12", "Network=fb"}));
  user->setExternalID("13");
  EXPECT_EQ(user->ExternalID(), "13|fb");
  user->setExternalID("14|x|y");
  EXPECT_EQ(user->ExternalID(), "14|fb");
}

TEST_F(FwUserTest, AnUnconnectedPlayerIsKnownByTheDevice) {
  auto& player = Framework::user();
  Settings::FLASHVARS() = Value::map({{"fv_gid", "device"}});
  DeviceSettingsManager::init();
  player.setExternalID("12|fb");
  EXPECT_EQ(player.ExternalID(), "12|fb");
  player.isSocialNetworkConnected = false;
  EXPECT_EQ(player.ExternalID(), "device|gst");
  player.setExternalID("13|fb");
  EXPECT_EQ(player.ExternalID(), "device|gst");
  EXPECT_EQ(DeviceSettingsManager::getSetting("ExternalID"), "device|gst");
}

TEST_F(FwUserTest, OnlyAdministratorsPassTheLock) {
  LocationList::getInstance().initList(Value::list(
      {Value::map({{"id", 1}, {"idWorlds", 3}, {"level_from", 1}, {"level_to", 45}, {"lock", true}})}));
  user->setLevel(50);
  user->setLastLevel(60);
  EXPECT_EQ(user->Level(), 45);
  EXPECT_EQ(user->LastLevel(), 45);
  EXPECT_EQ(user->world(), 3);
  for (const int rights : {1, 3}) {
    user->Admin = rights;
    EXPECT_EQ(user->Level(), 50);
  }
  EXPECT_EQ(user->world(), 1);  // no location holds that level
}

TEST_F(FwUserTest, NamesAndCohorts) {
  user->setFullName("Ada");
  user->setFullName(" Byron");
  EXPECT_EQ(user->FullName(), "Ada Byron");
  user->setFullName("Ada King Lovelace");
  EXPECT_EQ(user->FullName(), "Ada King");
  user->Country = "UK";
  EXPECT_EQ(user->currentLocation(), "UK");

  const std::pair<double, const char*> prices[] = {
      {20.01, "payer_30"}, {20, "payer_20"},  {10, "payer_10"}, {5, "payer_5"},
      {2, "payer_2"},      {0.99, "payer_2"}, {0, "not_payer"}, {FwUserItem::UNKNOWN, "not_payer"}};
  for (const auto& [price, cohort] : prices) {
    user->setPayerCohort(price);
    EXPECT_EQ(user->cohort(), cohort) << price;
  }
  user->setPayerStatus("not_payer");
  user->setPayerStatus("active_payer");
  EXPECT_EQ(user->PayerStatusBase(), "not_payer");
}

TEST_F(FwUserTest, TheStateTellsEverythingButTheKey) {
  auto& player = Framework::user();
  player.setAuthKey("s3cret");
  player.Money = 120;
  const auto state = Framework::user().getState();
  EXPECT_EQ(state["AuthKey"], Value(""));
  EXPECT_EQ(state["FullName"], Value(" "));
  EXPECT_NE(Framework::user().stateText().find("Money - 120||"), std::string::npos);
  EXPECT_EQ(Framework::user().stateText().find("s3cret"), std::string::npos);
}

TEST_F(FwUserTest, AnIconOnTheMapFollowsItsPerson) {
  struct Icon : Lifetime {
    void update(FwUser& shown) { levels.push_back(shown.Level()); }
    std::vector<int> levels;
  };
  Icon icon;
  {
    Icon gone;
    user->addUserSprite(gone);
  }
  user->addUserSprite(icon);
  user->setLevel(2);
  user->setLevel(2);
  EXPECT_EQ(icon.levels, (std::vector{1, 2}));
  user->removeUserSprite(icon);
  user->setLevel(3);
  EXPECT_EQ(icon.levels.size(), 2U);
}

TEST_F(FwUserTest, WithoutAServerTheRecordIsKeptOnTheDevice) {
  DeviceSettingsManager::init();
  Framework::applicationIsReady() = true;
  auto& player = Framework::user();
  player.setExternalID("simulator|gst");
  player.Registration = true;
  player.setLevel(7);
  player.setAuthKey("s3cret");
  player.items().parse(Value::list({Value::map({{"id", 7}, {"subcode", "gb_pick"}, {"amount", 3}})}));
  device->handClock()->advance(5000);
  turns(2);

  FwUser next(true);
  next.setExternalID("simulator|gst");
  next.reReadUserVO();
  EXPECT_EQ(next.Level(), 7);
  EXPECT_FALSE(next.Registration()) << "once, and not at each start";
  EXPECT_EQ(next.AuthKey(), "");
  ASSERT_TRUE(next.items().getItemBySubCode("gb_pick"));
  EXPECT_EQ(next.items().getItemBySubCode("gb_pick")->amount, 3);

  FwUser other(true);
  other.setExternalID("7|fb");
  other.reReadUserVO();
  EXPECT_EQ(other.Level(), 1) << "of another player";
}

}  // namespace

}  // namespace ravelo
