#include <string>
#include <vector>

#include "account/AnalyticsNotes.h"
#include "account/levels/Userlevels.h"
#include "account/player/Countries.h"
#include "account/player/FwUser.h"
#include "account/player/Statistic.h"
#include "engine/TestRun.h"
#include "engine/core/Framework.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/settings/Settings.h"

namespace ravelo {

namespace {

using StatisticTest = TestRun;

TEST_F(StatisticTest, AnalyticsHearOnceWhoPlaysOnWhat) {
  const auto& notes = AnalyticsNotes::take();
  auto& phone = CapabilitiesFW::capabilities();
  phone.os = "iPhone OS 9.3.2 iPhone6,1";
  phone.screenResolutionX = 1080;
  phone.screenResolutionY = 1920;
  phone.screenDPI = 480;
  auto& user = Framework::user();
  user.Registration = true;
  user.Birthday = "12-05-1990";

  Statistic::getMobileData();
  AnalyticsManager::sendUserInitialData();
  AnalyticsManager::sendUserInitialData();
  ASSERT_EQ(notes.reports, (std::vector<std::string>{"user", "install"}));
  const auto& profile = notes.profile;
  EXPECT_EQ(profile["device"].toText(), "iPhone 5s");
  EXPECT_EQ(profile["os_mobile"].toText(), " iPhone OS 9.3.2");
  EXPECT_EQ(profile["screenResolution"].toText(), "1080x1920");
  EXPECT_NEAR(profile["screenSize"].toNumber(), 4.59, 0.01);
  EXPECT_FALSE(profile.contains("maudau"));
  EXPECT_GE(profile["age"].toInt(), 32);
}

// From the first level to the last life.
TEST_F(StatisticTest, ANewPlayersFirstSessionIsMeasuredOnce) {
  const auto& notes = AnalyticsNotes::take();
  auto& user = Framework::user();
  const auto wait = [this](int seconds) {
    for (int turn = 0; turn < seconds * Device::FRAMES_PER_SECOND; ++turn)
      device->turn();
  };
  const int before = static_cast<int>(device->clock().milliseconds() / 1000);
  AnalyticsManager::sendFirstLoadComplete();  // an old player's
  user.Registration = true;
  wait(3);
  AnalyticsManager::sendFirstLoadComplete();
  AnalyticsManager::sendFirstLoadComplete();
  user.Life = 1;
  AnalyticsManager::sendLoseLevel({}, false);
  wait(100);
  user.Life = 0;
  AnalyticsManager::sendLoseLevel({}, false);
  AnalyticsManager::sendLoseLevel({}, true);
  EXPECT_EQ(notes.reports, (std::vector<std::string>{"first load " + std::to_string(before + 3), "lost",
                                                     "lost", "first session 1.66", "surrendered"}));

  // In the real game nobody hears of administrators.
  Settings::setSetting("MODE", "PRODUCTION");
  user.Admin = 1;
  AnalyticsManager::sendWinLevel({});
  EXPECT_EQ(notes.reports.back(), "surrendered");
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
