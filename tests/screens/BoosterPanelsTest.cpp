#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "account/player/FwUser.h"
#include "engine/core/CommonVariables.h"
#include "engine/events/ApplicationEventType.h"
#include "platform/display/Stage.h"
#include "platform/display/TouchRouter.h"
#include "platform/text/TextField.h"
#include "screens/boosters/BoosterPanels.h"
#include "ui/UiTest.h"
#include "ui/layout/SBuilder.h"

namespace ravelo {
namespace {

class BoosterPanelsTest : public UiTest {
 protected:
  BoosterPanelsTest() {
    CommonVariables::PowerUps() = Json::parse(R"([
        {"code": "gb_bomb", "type": "in_game", "allowed_from_level": 25},
        {"code": "gb_pick", "type": "in_game", "allowed_from_level": 8},
        {"code": "gb_swap", "type": "in_game", "allowed_from_level": 21},
        {"code": "sb_paint", "type": "start", "allowed_from_level": 30},
        {"code": "sb_fly", "type": "start", "allowed_from_level": 15},
        {"code": "sb_color_bomb", "type": "start", "allowed_from_level": 20}])");
  }

  std::shared_ptr<Container> build(std::string_view document) {
    const auto screen = Framework::stageStarling()->addChild(SBuilder::build(document));
    return elementOf<Container>(screen, "booster_panel");
  }
  static void own(std::string_view code, int amount) {
    Framework::user().items().parse(Value::list(
        {Value::map({{"id", static_cast<int>(code.size())}, {"subcode", code}, {"amount", amount}})}));
    Framework::dispatchEventWith(ApplicationEventType::CHANGE_BOOSTER_COUNT,
                                 Value::map({{"type", code}, {"amount", amount}}));
  }
  void press(const std::shared_ptr<Container>& panel, const std::string& slot, double slide = 0) {
    const Point place = elementOf(panel, slot)->toStage({});
    device->touches().push({.kind = PointerInput::Kind::DOWN, .position = place});
    device->touches().push({.kind = PointerInput::Kind::UP, .position = place + Point{0, slide}});
    turns(2);
  }
  // What a slot shows, besides its ground.
  static std::string lookOf(const std::shared_ptr<Container>& panel, const std::string& slot) {
    std::string look;
    for (const char* part : {"lock", "icon", "plus", "check", "counter"})
      if (const auto node = elementOf(panel, slot + "|" + part); node && node->isVisible())
        look.append(look.empty() ? "" : " ").append(part);
    return look;
  }

  std::vector<std::string> pressed;
  const OnBooster onBooster = [this](std::string_view code) { pressed.emplace_back(code); };
};

TEST_F(BoosterPanelsTest, ShowWhatThePlayerHasAndMayPress) {
  Framework::user().setLevel(21);
  const auto root = build("ingame_h");
  const BoosterPanel panel(root, onBooster, "gb_swap");
  EXPECT_EQ(lookOf(root, "booster_1"), "icon plus");
  EXPECT_EQ(lookOf(root, "booster_3"), "lock");
  EXPECT_EQ(elementOf<TextField>(root, "booster_3|level")->text(), "25");
  press(root, "booster_1");  // the level has not begun
  EXPECT_TRUE(pressed.empty());

  Framework::dispatchEventWith(ApplicationEventType::BOOSTERS_LOCK, false);
  own("gb_pick", 2);
  own("gb_bomb", 1);  // a gift
  EXPECT_EQ(lookOf(root, "booster_1"), "icon counter");
  EXPECT_EQ(lookOf(root, "booster_3"), "icon counter");
  for (const char* slot : {"booster_1", "booster_2", "booster_3"})
    press(root, slot);
  EXPECT_EQ(pressed, (std::vector<std::string>{"gb_pick", "gb_swap", "gb_bomb"}));

  pressed.clear();
  Framework::dispatchEventWith(ApplicationEventType::BOOSTERS_LOCK, true);
  Framework::dispatchEventWith(ApplicationEventType::BOOSTER_ACTIVATE, "gb_bomb");
  EXPECT_EQ(lookOf(root, "booster_3"), "icon");
  press(root, "booster_1");
  press(root, "booster_3");
  EXPECT_EQ(pressed, std::vector<std::string>{"gb_bomb"});
}

TEST_F(BoosterPanelsTest, ChooseWhatALevelBeginsWith) {
  Framework::user().setLevel(20);
  const auto root = build("dialog_start_level");
  const StartBoosterPanel panel(root, onBooster);
  own("sb_fly", 1);
  own("sb_paint", 3);
  EXPECT_EQ(lookOf(root, "booster_2"), "icon plus");
  for (const char* slot : {"booster_3", "booster_2", "booster_1"})
    press(root, slot);
  EXPECT_EQ(lookOf(root, "booster_1"), "icon check");
  EXPECT_EQ(panel.getCheckedBoosters(), (std::vector<std::string>{"sb_fly", "sb_paint"}));
  EXPECT_EQ(pressed, std::vector<std::string>{"sb_color_bomb"});  // to the shop
  press(root, "booster_1", 300);                                  // the finger slides off
  press(root, "booster_2", 300);
  EXPECT_EQ(panel.getCheckedBoosters().size(), 2u);
  EXPECT_EQ(pressed.size(), 1u);
  press(root, "booster_1");
  EXPECT_EQ(lookOf(root, "booster_1"), "icon counter");
  EXPECT_EQ(panel.getCheckedBoosters(), std::vector<std::string>{"sb_paint"});
}

}  // namespace
}  // namespace ravelo
