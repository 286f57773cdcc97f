#include <gmock/gmock.h>

#include <string>
#include <utility>
#include <vector>

#include "UiTest.h"
#include "platform/controls/Button.h"
#include "platform/display/Layer.h"
#include "platform/display/Quad.h"
#include "platform/display/TouchRouter.h"
#include "platform/graphics/Bitmap.h"
#include "platform/graphics/Renderer.h"
#include "platform/graphics/Texture.h"
#include "ui/dialogs/UIContainerSB.h"
#include "ui/input/MouseManager.h"
#include "ui/layout/SBButton.h"
#include "ui/layout/SBuilder.h"
#include "ui/layout/SimpleButtonStarling.h"

namespace ravelo {
namespace {

using testing::ElementsAre;

class ButtonTest : public UiTest {
 protected:
  ButtonTest() : container(std::make_shared<Container>()) {
    container->addChild(std::make_shared<Quad>(100, 50));
    Framework::stageStarling()->addChild(container);
    button = std::make_unique<SBButton>(container, "gift");
    button->addEventListener(
        SBButton::CLICK, ears.listener([this](const Event& event) { told.push_back(event.data.toText()); }));
  }
  void send(PointerInput::Kind kind, double x, double y) {
    device->touches().push({.kind = kind, .position = {x, y}});
    turns(2);
  }

  struct : Lifetime {
  } ears;
  std::vector<std::string> told;
  std::shared_ptr<Container> container;
  std::unique_ptr<SBButton> button;
};

TEST_F(ButtonTest, GivesWayAndClicksWhereItIsLetGo) {
  using enum PointerInput::Kind;
  send(MOVE, 10, 10);
  send(DOWN, 10, 10);
  EXPECT_TRUE(container->isPressed());
  send(MOVE, 600, 600);
  EXPECT_FALSE(container->isPressed());
  send(MOVE, 20, 20);  // the finger comes back
  EXPECT_TRUE(container->isPressed());
  send(UP, 20, 20);
  EXPECT_FALSE(container->isPressed());
  EXPECT_THAT(std::exchange(told, {}), ElementsAre("gift"));

  for (const auto& [end, x] : {std::pair{UP, 600.}, {CANCEL, 10.}}) {
    send(DOWN, 10, 10);
    send(end, x, 10);
    EXPECT_FALSE(container->isPressed());
    EXPECT_THAT(told, testing::IsEmpty());
  }
  send(DOWN, 10, 10);
  const auto box = Framework::stageStarling()->addChild(std::make_shared<Quad>(100, 50));
  send(UP, 10, 10);
  EXPECT_THAT(told, testing::IsEmpty()) << "something lies over it by now";
  box->removeFromParent(true);

  button->setEnabled(false);
  EXPECT_LT(container->saturation(), 0);
  send(DOWN, 10, 10);
  send(UP, 10, 10);
  EXPECT_THAT(told, testing::IsEmpty());
  button->setEnabled(true);
  EXPECT_FALSE(container->hasFilter());

  // Its own listener may end it, and its dialog with it.
  button->addEventListener(SBButton::CLICK, ears.listener([this](const Event&) {
    container->dispose();
    button.reset();
  }));
  send(DOWN, 10, 10);
  send(UP, 10, 10);
  EXPECT_EQ(told.back(), "gift");
}

// Keys of every kind, up to their rims, and while their dialog still comes in.
TEST_F(ButtonTest, HasNoDeadPoint) {
  using enum PointerInput::Kind;
  const auto control = std::make_shared<Button>(Framework::fonts());
  control->addChild(std::make_shared<Quad>(100, 50));
  control->setPosition(0, 100);
  Framework::stageStarling()->addChild(control);
  SBButton wrapped(control, "gift");
  wrapped.addEventListener(
      SBButton::CLICK, ears.listener([this](const Event& event) { told.push_back(event.data.toText()); }));
  for (const auto& [key, top] : {std::pair{std::shared_ptr<Node>(container), 0}, {control, 100}})
    for (const double x : {1, 50, 99})
      for (const double y : {1, 25, 49})
        for (const double way : {0, 30}) {
          send(DOWN, x, top + y);
          key->setX(way);
          send(MOVE, x, top + y);
          EXPECT_TRUE(static_cast<Container&>(*key).isPressed());
          send(UP, x, top + y);
          key->setX(0);
          EXPECT_THAT(std::exchange(told, {}), ElementsAre("gift")) << x << ", " << y << ", " << way;
        }
}

// A button keeps what was there when it was made.
TEST_F(ButtonTest, DoesWhatAllButtonsDo) {
  using enum PointerInput::Kind;
  auto& all = MouseManager::getInstance();
  const auto tell = [&](const char* what) {
    return ears.listener([this, what](const Event&) { told.push_back(what); });
  };
  all.defaultFunctionClick = tell("old click");
  all.defaultFunctionMouseDown = tell("down");
  button = std::make_unique<SBButton>(container);
  const auto old = std::exchange(all.defaultFunctionClick, tell("new click"));
  MouseManager::addDefaultMouseListenersForButton(button.get(), {SBButton::MOUSE_DOWN, "unknown"});
  MouseManager::addDefaultMouseListenersForButton(nullptr, {SBButton::CLICK});
  const auto press = [this] {
    send(DOWN, 10, 10);
    send(UP, 10, 10);
    return std::exchange(told, {});
  };
  EXPECT_THAT(press(), ElementsAre("down", "old click"));
  MouseManager::removeDefaultMouseListenersForButton(button.get(), {SBButton::CLICK, SBButton::MOUSE_DOWN});
  EXPECT_THAT(press(), ElementsAre("old click"));
  all.defaultFunctionClick = old;
  MouseManager::removeDefaultMouseListenersForButton(button.get(), {SBButton::CLICK});
  EXPECT_THAT(press(), testing::IsEmpty());
}

TEST_F(ButtonTest, BreathesAsLongAsItLives) {
  auto& clock = Framework::stageStarling()->clock();
  UIContainerSB::animationButton(*container, 0.2);
  double smallest = 1, largest = 1;
  for (int frame = 0; frame < 60; ++frame) {
    turns(1);
    smallest = std::min(smallest, container->scaleX());
    largest = std::max(largest, container->scaleX());
  }
  EXPECT_NEAR(smallest, 0.98, 1e-3);
  EXPECT_NEAR(largest, 1.01, 1e-3);
  EXPECT_TRUE(clock.hasTweens(*container));
  container->dispose();
  turns(30);
  EXPECT_FALSE(clock.hasTweens(*container));
}

TEST_F(ButtonTest, OneOfFourPicturesShowsItsState) {
  using enum PointerInput::Kind;
  for (const char* name : {"mail_up", "mail_over", "mail_down", "mail_dragged"})
    Framework::assetManager().addAsset(
        name, std::make_shared<Texture>(device->renderer().createTexture(Bitmap(100, 50))));
  addLayout("panel",
            R"({"children": [{"type": "fourStateButton", "name": "mail", "picture": "mail", "x": 300}]})");
  const auto panel = Framework::stageStarling()->addChild(SBuilder::build("panel"));
  const auto mail = elementOf<SimpleButtonStarling>(panel, "mail");
  SBButton click(mail);
  click.addEventListener(SBButton::CLICK, ears.listener([this](const Event&) { told.push_back("CLICKED"); }));
  for (const auto type : {SimpleButtonStarling::MOUSE_OVER, SimpleButtonStarling::MOUSE_OUT,
                          SimpleButtonStarling::MOUSE_DOWN, SimpleButtonStarling::MOUSE_UP,
                          SimpleButtonStarling::DRAG_STARTED, SimpleButtonStarling::DRAG_FINISHED})
    mail->addEventListener(type, ears.listener([this](const Event& event) {
      told.emplace_back(event.type.substr(event.type.rfind(':') + 1));
    }));
  const auto shown = [&mail] {
    std::string states;
    for (int i = 0; i < mail->childCount(); ++i)
      if (mail->childAt(i)->isVisible()) states += "UODM"[i];
    return states;
  };
  const struct {
    PointerInput::Kind kind;
    double x;
    const char* picture;
    std::vector<std::string> news;
  } steps[] = {{MOVE, 310, "O", {"MOUSE_OVER"}},   {DOWN, 310, "D", {"MOUSE_DOWN"}},
               {MOVE, 320, "M", {"DRAG_STARTED"}}, {UP, 320, "O", {"MOUSE_UP", "DRAG_FINISHED", "CLICKED"}},
               {MOVE, 600, "U", {"MOUSE_OUT"}},    {DOWN, 310, "D", {"MOUSE_DOWN"}},
               {MOVE, 600, "M", {"DRAG_STARTED"}}, {UP, 600, "U", {"DRAG_FINISHED", "MOUSE_OUT"}}};
  told.clear();
  for (const auto& step : steps) {
    send(step.kind, step.x, 10);
    EXPECT_EQ(shown(), step.picture) << step.x;
    EXPECT_EQ(std::exchange(told, {}), step.news) << step.x;
  }
  send(DOWN, 310, 10);
  told.clear();
  mail->show(false);
  EXPECT_THAT(told, ElementsAre("MOUSE_OUT"));
}

}  // namespace
}  // namespace ravelo
