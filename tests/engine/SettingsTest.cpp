#include <gmock/gmock.h>

#include "TestRun.h"
#include "engine/device/MobileSetup.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/settings/SettingsMobile.h"
#include "engine/settings/Versions.h"

namespace ravelo {

namespace {

using testing::HasSubstr;

using SettingsTest = TestRun;

TEST_F(SettingsTest, WarnsOfWhatIsMissingButNotOfNull) {
  Settings::setSetting("PROMO", nullptr);
  EXPECT_TRUE(Settings::hasSetting("PROMO"));
  EXPECT_TRUE(Settings::getSetting("PROMO").isNull());
  EXPECT_TRUE(Settings::getSetting("Promo", false).isNull());
  EXPECT_EQ(Debug::getAllLog(), "");

  EXPECT_TRUE(Settings::getSetting("Promo").isNull());
  EXPECT_THAT(Debug::getAllLog(),
              HasSubstr(" >> Settings::getSetting - Requsted setting 'Promo' not found in config!"));
}

TEST_F(SettingsTest, HasASceneAndAServerBeforeAnyServerHasAnswered) {
  EXPECT_EQ(Settings::APP_WIDTH(), 1280);
  EXPECT_EQ(Settings::APP_HEIGHT(), 720);
  EXPECT_EQ(Settings::PNAME_UCFIRST(), "Ravelo");
  EXPECT_TRUE(Settings::getSetting("HTTP_SERVER").isText());
}

TEST_F(SettingsTest, ServersNameSettingsInAnyCase) {
  Settings::setSetting("MOBILE_MODE", "PRODUCTION");
  Settings::addConfiguration(Value::map({{"mode", "DEVELOP"}, {"App_Width", "1000"}}));
  EXPECT_EQ(Settings::MODE(), "DEVELOP");
  EXPECT_EQ(SettingsMobile::MODE(), "PRODUCTION");
  EXPECT_EQ(Settings::APP_WIDTH(), 1000);
}

TEST_F(SettingsTest, KeepsItsNameAndSpeaksEnglishUnlessTold) {
  EXPECT_TRUE(Settings::isRavelo());
  Settings::setSetting("PNAME", "other");
  EXPECT_EQ(Settings::PNAME(), "ravelo");

  Settings::setSetting("LANGUAGE", "");
  EXPECT_EQ(Settings::LANGUAGE_SUFFIX(), "_en");
}

TEST_F(SettingsTest, TakesOverTheStartParameters) {
  Settings::FLASHVARS() =
      Value::map({{"fv_eid", "17|gst"}, {"auth_key", "k"}, {"udid", "17"}, {"app_width", 900}});
  Settings::USER_AUTH_DATA() = Value::map({{"authKey", "older"}});
  Settings::init();

  EXPECT_EQ(Settings::UDID(), "17");
  EXPECT_EQ(Settings::APP_WIDTH(), 900);
  EXPECT_EQ(Settings::USER_AUTH_DATA()["idExternal"].toText(), "17|gst");
  EXPECT_EQ(Settings::USER_AUTH_DATA()["authKey"].toText(), "older");
  EXPECT_EQ(Settings::FLASHVARS()["PROTO"].toText(), Settings::PROTO());
  EXPECT_EQ(Settings::getSetting("RUNNING_FLASH_VERSION").size(), 4U);
}

TEST_F(SettingsTest, EachPlatformHasItsOwnValues) {
  Settings::MOBILE() = true;
  Settings::setSetting("MOBILE_MODE", "PRODUCTION");
  EXPECT_TRUE(SettingsMobile::INITIAL_SERVER_RELEASE().isNull());
  MobileSetup::init();
  EXPECT_THAT(SettingsMobile::INITIAL_SERVER_RELEASE().toText(), HasSubstr("/ravelo/"));
  EXPECT_TRUE(SettingsMobile::MARKET_URL().isNull());  // a desktop has no store
}

TEST(VersionsTest, AreComparedPlaceByPlace) {
  const std::pair<const char*, int> versions[] = {{"1.0.55", 0},   {"1.0.54", 1}, {"1.1", -1}, {"1.0", 0},
                                                  {"1.0.55.2", 0}, {"2", -1},     {"x.9", -1}, {"", 0}};
  for (const auto& [version, result] : versions)
    EXPECT_EQ(Versions::compareVersion(version, "1.0.55"), result) << version;
}

}  // namespace

}  // namespace ravelo
