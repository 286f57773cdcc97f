/*
 * Drives buttons, a scrolling list, layout groups and a progress bar without a window. Touches go
 * through a real router to the list and its buttons, which note their index when triggered, and
 * frames are entered by hand where movement takes time. The layer maps 400 x 400 pixels onto as
 * many units, so touch points and node positions can be compared directly. The groups and the bar
 * need neither layer nor router and are tested on their own.
 */
#include <gmock/gmock.h>

#include "platform/controls/Button.h"
#include "platform/controls/LayoutGroup.h"
#include "platform/controls/ProgressBar.h"
#include "platform/controls/ScrollContainer.h"
#include "platform/display/Layer.h"
#include "platform/display/Quad.h"
#include "platform/display/Stage.h"
#include "platform/display/TouchRouter.h"
#include "platform/graphics/CountingRenderer.h"
#include "platform/text/Fonts.h"

namespace ravelo {
namespace {

using Kind = PointerInput::Kind;

// A list of five buttons, each 100 x 50, in a window of 100 x 120.
class Controls : public testing::Test, public Lifetime {
 protected:
  Controls() {
    layer.fit({0, 0, 400, 400}, 400, 400);
    router.setLayers({&layer});
    for (int i = 0; i < 5; ++i) {
      auto button = std::make_shared<Button>(fonts);
      button->addChild(std::make_shared<Quad>(100, 50));
      button->addEventListener(Button::TRIGGERED,
                               listener([this, i](const Event&) { pressed.push_back(i); }));
      list->addChild(button);
    }
    // One frame before the first touch, so that the list has had its turn to arrange the rows just
    // added.
    frame();
  }
  void frame() { layer.enterFrame(1 / 30.0); }
  void send(std::initializer_list<PointerInput> inputs) {
    // Each input is delivered before the next is pushed, so a gesture reaches the controls step by
    // step.
    for (const PointerInput& input : inputs) {
      router.push(input);
      router.deliver();
    }
  }

  CountingRenderer renderer;
  Fonts fonts{renderer, FONT_DIR};
  Layer layer;
  TouchRouter router;
  std::shared_ptr<ScrollContainer> list = layer.stage().addChild(std::make_shared<ScrollContainer>(100, 120));
  std::vector<int> pressed;
};

TEST_F(Controls, AButtonIsPressedAndReleasedOnIt) {
  const auto first = std::static_pointer_cast<Button>(list->childAt(0));
  send({{Kind::DOWN, {20, 20}}});
  EXPECT_TRUE(first->isPressed());
  send({{Kind::UP, {30, 25}}});
  EXPECT_THAT(pressed, testing::ElementsAre(0));
  // At x = 300 the finger is far off the button, which is 100 wide: it must let go, and lifting
  // the finger there must not count as a press.
  send({{Kind::DOWN, {20, 20}}, {Kind::MOVE, {300, 20}}});
  EXPECT_FALSE(first->isPressed());
  send({{Kind::UP, {300, 20}}});
  first->setEnabled(false);
  send({{Kind::DOWN, {20, 20}}, {Kind::UP, {20, 20}}});
  EXPECT_THAT(pressed, testing::ElementsAre(0));
}

TEST_F(Controls, AListScrollsAndPressesNothingMeanwhile) {
  // Five rows of 50 make 250, of which the window shows 120.
  EXPECT_EQ(list->maxPosition(), 130);
  // The finger climbs from 100 to 40, so the list moves by 60 and the third row from y = 100 to
  // 40. The press at 45 must then meet that row, not the one that stood there before.
  send({{Kind::DOWN, {20, 100}}, {Kind::MOVE, {20, 60}}, {Kind::MOVE, {20, 40}}, {Kind::UP, {20, 40}}});
  EXPECT_THAT(pressed, testing::IsEmpty());
  EXPECT_EQ(list->position(), 60);
  EXPECT_EQ(list->childAt(2)->bounds().y, 40);
  send({{Kind::DOWN, {20, 45}}, {Kind::UP, {20, 45}}});
  EXPECT_THAT(pressed, testing::ElementsAre(2));

  // The wheel takes it there smoothly.
  send({{Kind::WHEEL, {20, 40}, 0, -9}});
  EXPECT_LT(list->position(), 130);
  for (int i = 0; i < 30; ++i)
    frame();
  EXPECT_EQ(list->position(), 130);
  // A row that goes takes its height with it, at once.
  list->childAt(0)->removeFromParent(true);
  EXPECT_EQ(list->maxPosition(), 80);
  // The list now ends at 200 - 120 = 80, and the position of 130 is expected back inside that
  // range after a frame.
  frame();
  EXPECT_EQ(list->position(), 80);
  list->removeChildren(true);
  EXPECT_EQ(list->maxPosition(), 0);
}

TEST_F(Controls, AFastFingerLeavesTheListRunning) {
  send({{Kind::DOWN, {20, 110}}, {Kind::MOVE, {20, 90}}});
  frame();
  send({{Kind::MOVE, {20, 70}}});
  frame();
  // Taken before the finger lifts, so that what is gained later comes from the list running on by
  // itself.
  const double before = list->position();
  send({{Kind::UP, {20, 70}}});
  for (int i = 0; i < 90; ++i)
    frame();
  EXPECT_GT(list->position(), before + 10);
  EXPECT_LE(list->position(), list->maxPosition());
}

TEST(LayoutGroups, PlaceTheirChildren) {
  LayoutGroup column(LayoutGroup::Kind::VERTICAL);
  column.setSize(100, 0);
  column.setGap(10);
  column.setAlign(HorizontalAlign::CENTER, VerticalAlign::TOP);
  column.setSkipInvisible(true);
  for (const double width : {40.0, 60.0, 100.0})
    column.addChild(std::make_shared<Quad>(width, 20));
  column.childAt(1)->setVisible(false);
  column.childAt(2)->alignPivot();
  // The hidden child takes neither height nor gap, so the third stands at 20 + 10 = 30. The first
  // is centred at (100 - 40) / 2 = 30. The third has had its pivot moved, which must not shift its
  // bounds.
  column.arrange();
  EXPECT_EQ(column.childAt(0)->bounds(), (Rectangle{30, 0, 40, 20}));
  EXPECT_EQ(column.childAt(2)->bounds(), (Rectangle{0, 30, 100, 20}));

  LayoutGroup panel(LayoutGroup::Kind::ANCHOR);
  panel.setSize(300, 200);
  const auto bar = panel.addChild(std::make_shared<Quad>(10, 20));
  // Left and right together set the width, 300 - 10 - 20 = 270. Bottom alone moves the bar without
  // stretching it: 200 - 5 - 20 = 175.
  panel.setAnchor(bar, {.left = 10, .right = 20, .bottom = 5});
  panel.arrange();
  EXPECT_EQ(bar->bounds(), (Rectangle{10, 175, 270, 20}));
}

TEST(ProgressBars, Fill) {
  ProgressBar bar;
  const auto fill = std::make_shared<Quad>(200, 20);
  bar.setFill(fill);
  bar.setValue(0.25);
  EXPECT_DOUBLE_EQ(fill->width(), 50);
  // Values above 1 count as full. The bar has to remember the full width of 200, since the fill
  // itself is down to 50 by now.
  bar.setValue(7);
  EXPECT_DOUBLE_EQ(fill->width(), 200);
  bar.setValue(0);
  EXPECT_FALSE(fill->isVisible());
}

}  // namespace
}  // namespace ravelo
