#include "UiTest.h"
#include "engine/events/ApplicationEventType.h"
#include "engine/settings/Settings.h"
#include "platform/display/Layer.h"
#include "platform/display/Quad.h"
#include "platform/display/TouchRouter.h"
#include "ui/tooltips/Tooltip.h"

namespace ravelo {
namespace {

TEST_F(UiTest, ATipStandsAboveTheMouseAndOnlyWhereThereIsOne) {
  Framework::fStarling()->start();
  Container& stage = *Framework::stageStarling();
  const auto star = stage.addChild(std::make_shared<Quad>(100, 100));
  star->setPosition(1200, 300);
  const auto hover = [&](double x) {
    device->touches().push({.kind = PointerInput::Kind::MOVE, .position = {x, 350}});
    seconds(0.3);
    return stage.childCount() - 1;
  };
  for (const bool isMobile : {true, false}) {
    Settings::MOBILE() = isMobile;
    Tooltip::addToolTipOnDisplayObject(*star, "star", "12 000 points");
    Tooltip::addToolTipOnDisplayObject(*star, "star", "15 000 points");
    EXPECT_EQ(hover(1270), isMobile ? 0 : 1);
    EXPECT_EQ(hover(100), 0);
  }
  Tooltip::addToolTipOnDisplayObject(*star, "star", "15 000 points:\nthe best\nof all");
  star->setPosition(1200, 620);
  device->touches().push({.kind = PointerInput::Kind::MOVE, .position = {1270, 719}});
  seconds(0.3);
  const auto tip = stage.childAt(stage.childCount() - 1);
  EXPECT_EQ(tip->y(), 650) << "a tip beneath the lower margin goes up to its object";
  EXPECT_EQ(tip->bounds().right(), 1270);
  Framework::dispatchEventWith(ApplicationEventType::DIALOG_SHOW);
  EXPECT_FALSE(tip->parent());
  Tooltip::deleteToolTipByDisplayObject(*star);
  EXPECT_EQ(hover(1270), 0);
  EXPECT_FALSE(star->isDisposed());
}

}  // namespace
}  // namespace ravelo
