#include <algorithm>

#include "TestRun.h"
#include "base/Text.h"
#include "engine/core/Framework.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/device/MobileSetup.h"
#include "engine/settings/Settings.h"
#include "engine/setup/GameData.h"
#include "platform/assets/AssetManager.h"

namespace ravelo {

namespace {

using CapabilitiesTest = TestRun;

TEST_F(CapabilitiesTest, EveryDesktopIsTheDesktopBuild) {
  const struct {
    const char *manufacturer, *os, *custom, *vendor;
  } devices[] = {
      {"Linux", "Linux 6.1", "", "windows"},           {"Windows", "Windows 10", "", "windows"},
      {"Macintosh", "Mac OS 14", "", "windows"},       {"Linux", "FreeBSD 14", "", "windows"},
      {"Android Linux", "Linux 5.4", "", "android"},   {"Android Linux", "Linux 5.4", "amazon", "amazon"},
      {"iOS", "iPhone OS 12.1 iPhone10,3", "", "ios"},
  };
  EXPECT_EQ(CapabilitiesFW::getVendor(), "web");
  Settings::MOBILE() = true;
  for (const auto& [manufacturer, os, custom, vendor] : devices) {
    CapabilitiesFW::capabilities().manufacturer = manufacturer;
    CapabilitiesFW::capabilities().os = os;
    CapabilitiesFW::CUSTOM_VENDOR() = custom;
    EXPECT_EQ(CapabilitiesFW::getVendor(), vendor) << os;
    EXPECT_EQ(CapabilitiesFW::isStandalone(), vendor == std::string("windows")) << os;
  }
}

TEST_F(CapabilitiesTest, KnowsSlowPhones) {
  const struct {
    const char *os, *device;
    bool isSlow;
  } devices[] = {
      {"iPhone OS 12.1 iPhone10,3", "iPhone1", true},
      {"iPhone OS 9.3 iPhone4,1", "iPhone4", false},
      {"iPhone OS 13.1 iPad6,7", "iPad", false},
      {"iPhone OS 13.1 iPad11,3", "iPad1", true},
      {"iPhone OS 9.3", "unknown", false},
      {"Linux 5.4.0 some iPhone1", "unknown", false},
  };
  for (const auto& [os, name, isSlow] : devices) {
    CapabilitiesFW::capabilities().os = os;
    EXPECT_EQ(CapabilitiesFW::getDevice(), name);
    EXPECT_EQ(CapabilitiesFW::isSlowDevice(), isSlow) << os;
  }
}

TEST_F(CapabilitiesTest, SpeaksThePlayersLanguageOrEnglish) {
  GameData::init();
  const std::pair<const char*, const char*> languages[] = {
      {"pt-BR", "pt"}, {"uk-UA", "ru"}, {"br", "ru"}, {"EN-us", "en"}, {"zh-Hans", "en"}};
  for (const auto& [spoken, shown] : languages) {
    CapabilitiesFW::capabilities().languages = {spoken, "de"};
    EXPECT_EQ(CapabilitiesFW::getLanguage(), shown);
  }
  CapabilitiesFW::capabilities().languages.clear();
  EXPECT_EQ(CapabilitiesFW::getLanguage(), "en");
}

TEST_F(CapabilitiesTest, DescribesItselfInPairs) {
  CapabilitiesFW::capabilities().languages = {"pt-BR", "en"};
  const auto text = CapabilitiesFW::capabilitiesString();
  EXPECT_EQ(std::count(text.begin(), text.end(), '|'), 33);
  EXPECT_TRUE(text.starts_with("avHardwareDisable:false|"));
  EXPECT_NE(text.find("|language:pt|"), text.npos);
  EXPECT_NE(text.find("|languages:pt-BR,en|"), text.npos);
}

TEST_F(CapabilitiesTest, TheFirstBoxesHaveTheirTexts) {
  for (const auto* key :
       {"message", "connection_problem", "try_again", "oops", "cannot_connect_to_facebook", "ok",
        "update_n_go", "need_update", "update_now", "continue", "exit", "are_you_sure", "yes", "no"})
    EXPECT_NE(MobileSetup::hardcodedToken(key, "ru"), key);
  const Value yes = Framework::assetManager().getObject("start_texts")["Yes"];
  EXPECT_EQ(MobileSetup::hardcodedToken("YES", "de"), yes["de"].toText());
  EXPECT_EQ(MobileSetup::hardcodedToken("yes", "xx"), yes["en"].toText());
}

}  // namespace

}  // namespace ravelo
