#include <gmock/gmock.h>

#include "engine/TestPage.h"
#include "engine/TestRun.h"
#include "engine/core/Framework.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/transport/ExternalInterfaceManager.h"

namespace ravelo {

namespace {

using testing::ElementsAre;

struct HostBridgeTest : TestRun {
  HostBridgeTest() {
    auto made = std::make_unique<TestPage>();
    page = made.get();
    run.reset();
    device = Device::headless(folder, std::move(made));
    run = std::make_unique<Run>(*device);
  }
  // A function that the page may call.
  void expose(const char* name) {
    ExternalInterfaceManager::addCallback(name, [this, name](const Value& arguments) {
      heard.push_back(name + Json::write(arguments));
      return arguments.size();
    });
  }

  TestPage* page;
  std::vector<std::string> heard;
};

TEST_F(HostBridgeTest, GameAndPageCallEachOther) {
  page->functions["getFlashVars"] = [](const Value&) { return Value::map({{"fv_eid", "7"}}); };
  EXPECT_EQ(ExternalInterfaceManager::call("getFlashVars")["fv_eid"].toText(), "7");
  EXPECT_TRUE(ExternalInterfaceManager::call("unknown", Value::list({1, "a"})).isNull());
  expose("topMenuClick");
  EXPECT_EQ(page->callGame("topMenuClick", Value::list({"store"})).toInt(), 1);
  EXPECT_THAT(heard, ElementsAre(R"(topMenuClick["store"])"));
}

TEST_F(HostBridgeTest, APageBringsTheStartParametersAndGetsTheLog) {
  page->functions["getFlashVars"] = [](const Value&) {
    return Value::map(
        {{"fv_eid", "7|fb"}, {"network", "fb"}, {"udid", "use_shared_object"}, {"APP_ID", "ravelo"}});
  };
  std::string drawn;
  for (int start = 0; start < 2; ++start) {
    run.reset();
    run = std::make_unique<Run>(*device);
    Framework::initialize();
    EXPECT_EQ(Settings::USER_AUTH_DATA()["idExternal"].toText(), "7|fb");
    EXPECT_EQ(Settings::NETWORK(), "fb");
    EXPECT_TRUE(Settings::UDID().starts_with("7|fb_")) << Settings::UDID();
    EXPECT_EQ(Settings::UDID(), start == 0 ? Settings::UDID() : drawn) << "drawn once";
    drawn = Settings::UDID();
  }
  Debug::log("a line of the game");
  EXPECT_THAT(page->log, testing::HasSubstr("a line of the game"));
}

TEST_F(HostBridgeTest, TheGameFillsTheScreenOnTheWebAlone) {
  Framework::initialize();
  int changes = 0;
  struct : Lifetime {
  } ear;
  Framework::addEventListener(Device::FULL_SCREEN, ear.listener([&](const Event&) { ++changes; }));
  Framework::fullscreenModeOff();
  Framework::fullscreenModeChange();
  Framework::fullscreenModeOn();
  EXPECT_TRUE(Framework::isFullscreen());
  Framework::fullscreenModeChange();
  EXPECT_FALSE(Framework::isFullscreen());
  EXPECT_EQ(changes, 2);
  Settings::MOBILE() = true;
  Framework::fullscreenModeOn();
  EXPECT_FALSE(Framework::isFullscreen());
}

TEST_F(HostBridgeTest, AnApplicationAnswersItself) {
  ExternalInterfaceManager::MODE() = ExternalInterfaceManager::MOBILE;
  EXPECT_TRUE(ExternalInterfaceManager::call("getPermissions").isNull()) << "nobody is there yet";
  ExternalInterfaceManager::callFunction() = [](std::string_view method, const Value&) { return method; };
  EXPECT_EQ(ExternalInterfaceManager::call("getPermissions").toText(), "getPermissions");
  expose("likeClick");
  EXPECT_TRUE(page->called.empty());
  EXPECT_TRUE(page->game.empty());
}

TEST_F(HostBridgeTest, APageThatCannotCallIsAsked) {
  Settings::FLASHVARS() = Value::map({{"useProxyCallMovie", "1"}});
  Value waiting;
  page->functions["getMovieProxyEvent"] = [&](const Value& arguments) {
    return arguments[0].toText() == "likeClick" ? std::exchange(waiting, nullptr) : Value("");
  };
  expose("shareClick");
  expose("likeClick");
  turns(16);
  EXPECT_EQ(page->called.size(), 2U) << "one timer for both";
  waiting = Value::list({"mark", true, Value::list({2, 3})});
  turns(15);
  EXPECT_THAT(heard, ElementsAre("likeClick[true,[2,3]]"));
  EXPECT_TRUE(page->game.empty());
}

}  // namespace

}  // namespace ravelo
