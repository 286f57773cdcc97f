#include <string>
#include <utility>
#include <vector>

#include "TestRun.h"
#include "engine/core/Framework.h"
#include "engine/events/FwEventType.h"
#include "engine/settings/Settings.h"
#include "engine/start/MessageNative.h"
#include "engine/start/MobileMessage.h"
#include "engine/start/MobilePopups.h"
#include "engine/start/MobilePreloader.h"
#include "platform/controls/ProgressBar.h"
#include "platform/display/Layer.h"
#include "platform/display/TouchRouter.h"
#include "platform/input/Keyboard.h"
#include "platform/text/TextField.h"

namespace ravelo {

namespace {

class StartTest : public TestRun {
 protected:
  void click(double x, double y) {
    for (const auto kind : {PointerInput::Kind::MOVE, PointerInput::Kind::DOWN, PointerInput::Kind::UP}) {
      device->touches().push({.kind = kind, .position = {x, y}});
      turns(2);
    }
  }
  auto answer(std::string text) {
    return [this, text = std::move(text)] { answers.push_back(text); };
  }
  void askToExit() {
    MobileMessage::show({.title = "exit",
                         .message = "are_you_sure",
                         .yes = {"yes", answer("yes")},
                         .no = {"no", answer("no")}});
  }
  static int openBoxes() {
    int count = 0;
    for (const auto& node : Framework::stage().children())
      count += node->name != "preloader";
    return count;
  }

  std::vector<std::string> answers;
};

using Answers = std::vector<std::string>;

TEST_F(StartTest, TheSceneFitsTheNewWindowBeforeAnyoneHearsOfIt) {
  struct Hearer : Lifetime {
    void hear() { sizes.emplace_back(Settings::SCENE_WIDTH(), Framework::stageStarling()->height()); }
    std::vector<std::pair<double, double>> sizes;
  } resized, ready;
  Framework::addEventListener(Device::RESIZE, resized.listener(&Hearer::hear));
  Framework::addEventListener(FwEventType::FRAMEWORK_INITIALIZED, ready.listener(&Hearer::hear));
  Framework::initialize();
  turns(3);
  EXPECT_EQ(ready.sizes, (std::vector{std::pair{1280.0, 720.0}}));

  device->resize(2400, 1080);
  device->resize(2048, 1536);
  turns(1);
  ASSERT_EQ(resized.sizes.size(), 2U);
  EXPECT_NEAR(resized.sizes[0].first, 1562.4, 1e-9);
  EXPECT_EQ(resized.sizes[1], std::pair(1280.0, 960.0));
}

TEST_F(StartTest, TheLoadingScreenFillsWindowsOfAnyRatio) {
  MobilePreloader::show();
  const auto preloader = Framework::stage().childNamed("preloader");
  const struct {
    int width, height;
    double scale;
  } windows[] = {{1920, 1080, 1.5},
                 {1024, 768, 768 / 720.0},
                 {1000, 800, 800 / 720.0 * 1.25 / 1.33},
                 {2400, 1000, 2400 / 1280.0 * 2.17 / 2.4}};
  for (const auto& [width, height, scale] : windows) {
    device->resize(width, height);
    EXPECT_NEAR(preloader->scaleX(), scale, 1e-9);
    EXPECT_NEAR(preloader->x() + 640 * scale, width / 2.0, 1e-9);
    EXPECT_NEAR(preloader->y() + 360 * scale, height / 2.0, 1e-9);
  }
}

TEST_F(StartTest, TheLoadingScreenCountsToAHundred) {
  MobilePreloader::show();
  const auto indicator = std::dynamic_pointer_cast<Container>(Framework::stage().childNamed("preloader"))
                             ->childNamed<ProgressBar>("indicator");
  const auto text = indicator->childNamed<TextField>("txt");
  for (const auto& [percent, shown] : {std::pair{150, "100%"}, {94, "94%"}, {40, "40%"}}) {
    Framework::setLoadingProgress(percent);
    EXPECT_EQ(text->text(), shown);
  }

  Framework::removePreloader();  // however early: it fills up, then fades
  turns(8);
  EXPECT_EQ(text->text(), "100%");
  EXPECT_EQ(Framework::stage().childCount(), 1);
  turns(10);
  EXPECT_EQ(Framework::stage().childCount(), 0);
}

TEST_F(StartTest, OneSheetDarkensTheWindow) {
  for (int count = 0; count < 2; ++count)
    MobilePopups::faderShow();
  EXPECT_EQ(Framework::stage().childCount(), 1);
  for (int count = 0; count < 2; ++count)
    MobilePopups::faderHide();
  turns(1);
  EXPECT_EQ(Framework::stage().childCount(), 0);
}

TEST_F(StartTest, BoxesAnswerToKeys) {
  const std::pair<std::vector<int>, std::string> cases[] = {
      {{Key::ENTER}, "yes"},
      {{Key::SPACE}, "yes"},
      {{Key::BACK}, "no"},
      {{Key::TAB, Key::ENTER}, "no"},
      {{Key::LEFT, Key::SPACE}, "no"},
      {{Key::TAB, Key::TAB, Key::ENTER}, "yes"},
  };
  for (const auto& [keys, expected] : cases) {
    answers.clear();
    askToExit();
    for (const int key : keys)
      press(key);
    EXPECT_EQ(answers, Answers{expected});
    EXPECT_EQ(openBoxes(), 0);
  }
}

TEST_F(StartTest, BoxesComeOneAfterTheOther) {
  askToExit();
  MobilePopups::onConnectToFacebookError();
  MobilePopups::onConnectionError(answer("again"));
  turns(1);
  EXPECT_EQ(openBoxes(), 1);
  turns(20);
  click(480, 480);
  EXPECT_EQ(answers, Answers{"no"});
  EXPECT_EQ(openBoxes(), 2);  // with its shade
  turns(20);
  click(640, 480);  // its only button
  turns(20);        // the next one comes under his finger
  click(640, 480);
  EXPECT_EQ(answers, (Answers{"no", "again"}));
  EXPECT_EQ(openBoxes(), 0);
}

TEST_F(StartTest, AFailureThatComesAtOnceLeavesItsBoxOpen) {
  MobilePopups::onConnectionError([this] { MobilePopups::onConnectionError(answer("second")); });
  press();
  EXPECT_EQ(openBoxes(), 1);
  press();
  EXPECT_EQ(answers, Answers{"second"});
  EXPECT_EQ(openBoxes(), 0);
}

TEST_F(StartTest, OnlyTheNeededUpdateStaysOpen) {
  MobilePopups::needCriticalUpdate(answer("store"));
  press();
  press();
  EXPECT_EQ(answers, (Answers{"store", "store"}));
  MobilePopups::onConnectionError(answer("again"));
  press();
  EXPECT_EQ(answers, (Answers{"store", "store", "store"}));
  EXPECT_EQ(openBoxes(), 2);  // with its shade
}

TEST_F(StartTest, AlertsWaitForEachOtherAndKeepTheGameOut) {
  struct Hearer : Lifetime {
    void hear() { ++count; }
    int count = 0;
  } game;
  Framework::initialize();
  turns(2);
  Framework::stageStarling()->addEventListener(NodeEvent::TOUCH, game.listener(&Hearer::hear));
  device->keyboard().addEventListener(Keyboard::DOWN, game.listener(&Hearer::hear));

  MessageNative::showMessage("A", "first", "", answer("first"));
  MessageNative::showMessage("B", "second", "", [this] {
    answers.push_back("second");
    MessageNative::showMessage("C", "third", "", answer("third"));
  });
  turns(1);
  click(10, 10);
  device->touches().push({.kind = PointerInput::Kind::LEAVE, .position = {}});
  for (int i = 0; i < 3; ++i)
    press();
  EXPECT_EQ(answers, (Answers{"first", "second", "third"}));
  EXPECT_EQ(game.count, 0);

  press();
  click(10, 10);
  EXPECT_GT(game.count, 1);
}

}  // namespace

}  // namespace ravelo
