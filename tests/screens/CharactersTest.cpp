#include <gtest/gtest.h>

#include <numbers>
#include <string>
#include <utility>

#include "engine/level/GameModelConfig.h"
#include "match3/LevelFixture.h"
#include "match3/events/Match3EventDispatcher.h"
#include "platform/display/Stage.h"
#include "screens/game/CharactersHUD.h"
#include "ui/UiTest.h"
#include "ui/layout/SBuilder.h"

namespace ravelo {
namespace {

using Pair = CharactersLevelMap::Pair;

TEST(CharactersLevelMapTest, GivesEveryLevelItsPair) {
  const Pair catPig{"cat", "pig"}, catLion{"cat", "lion"}, pigLion{"pig", "lion"};
  for (const int level : {5, 15, 30, 45, 60, 75})
    EXPECT_EQ(CharactersLevelMap::getCharacters(level, false), pigLion) << level;
  for (const int level : {1, 3, 6, 14, 16, 28, 31, 43, 46, 61, 73, 77})
    EXPECT_EQ(CharactersLevelMap::getCharacters(level, false), catPig) << level;
  for (const int level : {2, 4, 7, 13, 17, 29, 32, 47, 62, 74, 76, 0})
    EXPECT_EQ(CharactersLevelMap::getCharacters(level, false), catLion) << level;
  EXPECT_EQ(CharactersLevelMap::getCharacters(20, true), catPig);
  EXPECT_EQ(CharactersLevelMap::getCharacters(81, true), pigLion);
}

class CharactersTest : public UiTest {
 protected:
  void startLevel(LevelType type = LevelType::COLLECTOR) {
    LevelFixture game({"RGRG", "GRGR", "RGRG"});
    game.setType(type);
    game.info.level = 5;
    auto& logic = GameModelConfig::startLevel(std::move(game.config), game.info);
    logic.init();
    screen = SBuilder::build("ingame_h");
    Framework::stageStarling()->addChild(screen);
    hud = std::make_unique<CharactersHUD>(elementOf<Container>(screen, "characters"), logic);
  }
  void TearDown() override {
    hud.reset();
    GameModelConfig::endLevel();
  }
  template <class... Data>
  void tell(Match3EventType type, Data... data) {
    GameModelConfig::events().dispatchEventWith(type, data...);
  }

  // What one reads off the arms.
  std::string mood(const std::string& side) const {
    const auto torso = [&](std::string_view part) {
      return find(elementOf(screen, "characters|" + side), part);
    };
    const double raised = torso("arm_left")->rotation() * 180 / std::numbers::pi;
    if (torso("arm_left_bent")->isVisible()) return "worried";
    if (torso("arm_right_bent")->isVisible()) return "greets";
    return raised > 90 ? "cheers" : raised < 8 ? "sulks" : "calm";
  }

  std::shared_ptr<Container> screen;
  std::unique_ptr<CharactersHUD> hud;

 private:
  static std::shared_ptr<Node> find(const std::shared_ptr<Node>& root, std::string_view name) {
    const auto container = std::dynamic_pointer_cast<Container>(root);
    if (!container) return nullptr;
    if (auto found = container->childNamed(name)) return found;
    for (const auto& child : container->children())
      if (auto found = find(child, name)) return found;
    return nullptr;
  }
};

TEST_F(CharactersTest, FeelWithThePlayer) {
  startLevel();
  seconds(2.7);
  EXPECT_EQ(mood("left") + mood("right"), "greetsgreets");
  tell(Match3EventType::ON_OUT_OF_MOVES);
  seconds(1);
  EXPECT_EQ(mood("left") + mood("right"), "worriedworried");
  tell(Match3EventType::ON_BUY_MOVES);
  seconds(3);
  EXPECT_EQ(mood("left"), "calm");
  tell(Match3EventType::ON_GAME_WIN);
  seconds(1.6);
  EXPECT_EQ(mood("left") + mood("right"), "cheerscheers");
}

TEST_F(CharactersTest, StepIntoTheLightOfADialog) {
  startLevel();
  seconds(1.5);
  const auto beside = screen;
  tell(Match3EventType::ON_OUT_OF_MOVES);
  screen = Framework::stageStarling()->addChild(SBuilder::build("dialog_out_moves_h"));
  hud->stepInto(elementOf<Container>(screen, "characters"));
  seconds(1);
  EXPECT_EQ(mood("left") + mood("right"), "worriedworried");
  tell(Match3EventType::ON_GIVE_UP);
  seconds(1);
  EXPECT_EQ(mood("right"), "sulks");
  const auto old =
      std::exchange(screen, Framework::stageStarling()->addChild(SBuilder::build("dialog_level_fail")));
  hud->stepInto(elementOf<Container>(screen, "characters"));
  old->removeFromParent(true);
  screen->removeFromParent(true);
  screen = beside;
  EXPECT_EQ(mood("right"), "sulks");
}

TEST_F(CharactersTest, OneSideLosesABattle) {
  startLevel(LevelType::BATTLE);
  seconds(1.5);
  tell(Match3EventType::ON_GAME_WIN);
  seconds(1.6);
  EXPECT_EQ(mood("left") + mood("right"), "cheerssulks");
}

}  // namespace
}  // namespace ravelo
