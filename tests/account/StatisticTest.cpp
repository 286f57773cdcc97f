#include <vector>

#include "account/player/Countries.h"
#include "account/player/FwUser.h"
#include "account/player/Statistic.h"
#include "account/server/ScreenHooks.h"
#include "engine/TestRun.h"
#include "engine/core/Framework.h"
#include "engine/device/CapabilitiesFW.h"

namespace ravelo {

namespace {

using StatisticTest = TestRun;

TEST_F(StatisticTest, AnalyticsHearOnceWhoPlaysOnWhat) {
  std::vector<Value> profiles, installs;
  ScreenHooks::get().setUserData = [&](const Value& profile) { profiles.push_back(profile); };
  ScreenHooks::get().sendInstallComplete = [&](const Value& profile) { installs.push_back(profile); };
  auto& phone = CapabilitiesFW::capabilities();
  phone.os = "iPhone OS 9.3.2 iPhone6,1";
  phone.screenResolutionX = 1080;
  phone.screenResolutionY = 1920;
  phone.screenDPI = 480;
  auto& user = Framework::user();
  user.Registration = true;
  user.Birthday = "12-05-1990";

  Statistic::getMobileData();
  Statistic::sendUserInitialData();
  Statistic::sendUserInitialData();
  ASSERT_EQ(profiles.size(), 1U);
  ASSERT_EQ(installs.size(), 1U);
  const auto& profile = profiles[0];
  EXPECT_EQ(profile["device"].toText(), "iPhone 5s");
  EXPECT_EQ(profile["os_mobile"].toText(), " iPhone OS 9.3.2");
  EXPECT_EQ(profile["screenResolution"].toText(), "1080x1920");
  EXPECT_NEAR(profile["screenSize"].toNumber(), 4.59, 0.01);
  EXPECT_FALSE(profile.contains("maudau"));
  EXPECT_GE(profile["age"].toInt(), 32);
}

TEST(CountriesTest, FewCountriesAreCalledOtherwise) {
  EXPECT_EQ(Countries::ISO2toISO3("GB"), "GBR");
  EXPECT_EQ(Countries::ISO2toISO3("RO"), "ROM");
  EXPECT_EQ(Countries::ISO2toISO3("ZW"), "ZWE");
  EXPECT_EQ(Countries::ISO2toISO3("PR"), "");
  EXPECT_TRUE(Countries::isDefined("PUR") && Countries::isDefined("EU") && !Countries::isDefined("XXX"));
}

}  // namespace

}  // namespace ravelo
