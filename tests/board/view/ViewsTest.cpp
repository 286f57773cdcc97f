#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "board/actions/AnimatedGame.h"
#include "board/view/Assets.h"
#include "board/view/BoardSpace.h"
#include "board/view/FieldOverlays.h"
#include "engine/events/FwEventType.h"
#include "match3/actions/PhysicsConfig.h"
#include "platform/display/Quad.h"
#include "platform/graphics/Bitmap.h"
#include "platform/graphics/Renderer.h"
#include "platform/text/TextField.h"
#include "ui/UiTest.h"

namespace ravelo {
namespace {

using enum ObjectType;

// No pictures are loaded: what matters is where things stand and which picture they ask for.
class ViewsTest : public UiTest {};

// Drops come in at the left column alone.
TEST_F(ViewsTest, ArrowsRunTheWayOfTheDropsAndSpreadToTheColumnsBeside) {
  AnimatedGame screen(*device, {"RGB.", "GBR.", "BRG.", "RGB."});
  LevelConfig& config = *screen.game.config;
  config.showAcceleration = true;
  config.spawnPoints.resize(1);
  screen.start();
  const auto arrows = std::dynamic_pointer_cast<Container>(screen.views.fieldContainer().marks().childAt(0));
  ASSERT_TRUE(arrows);

  using Cells = std::set<std::pair<int, int>>;
  std::set<const Node*> seen;
  const auto newArrows = [&] {
    Cells cells;
    for (const auto& arrow : arrows->children())
      if (seen.insert(arrow.get()).second)
        cells.insert({static_cast<int>(arrow->x() / CELL_SIZE), static_cast<int>(arrow->y() / CELL_SIZE)});
    return cells;
  };
  screen.views.enableFlow();
  seconds(7);
  screen.views.disableFlow();  // the wait begins anew
  screen.views.enableFlow();
  seconds(7.9);
  EXPECT_EQ(newArrows(), Cells());
  seconds(0.2);
  EXPECT_EQ(newArrows(), (Cells{{0, 0}}));
  seconds(0.2);
  EXPECT_EQ(newArrows(), (Cells{{0, 1}, {1, 1}}));
  seconds(0.2);
  EXPECT_EQ(newArrows(), (Cells{{0, 2}, {1, 2}, {2, 2}}));
  screen.views.disableFlow();
  seconds(0.4);  // the last row leads nowhere
  EXPECT_EQ(newArrows(), Cells());
  EXPECT_GT(arrows->childCount(), 0);
  seconds(0.2);
  EXPECT_EQ(arrows->childCount(), 0);
  seconds(20);
  EXPECT_EQ(arrows->childCount(), 0);
}

TEST_F(ViewsTest, ADropWhosePictureIsLostComesBackWhenTheBoardRests) {
  AnimatedGame screen(*device, {"YGB", "GBR", "BRG"});
  screen.start();
  FieldView& field = screen.views.field();
  field.removeDropFromCell(1, 1);
  field.restoreMissing();
  screen.expectSameDrops();
}

// A step of the rules for each cell, and yet one movement.
TEST_F(ViewsTest, ADropFallsOverManyCellsWithoutStandingStill) {
  AnimatedGame screen(*device, {"YGB", "---", "---", "---", "GYR", "BRG"});
  screen.start();
  const auto drop = screen.views.field().getItemFromCell(1, 0);
  screen.game.settle();
  for (double last = drop->y(); last < 3 * CELL_SIZE; last = drop->y()) {
    const double speed = 1 + PhysicsConfig::SPEED_FACTOR_BONUS * std::floor(last / CELL_SIZE);
    const double perTurn = speed * CELL_SIZE / PhysicsConfig::STEP_DURATION / Device::FRAMES_PER_SECOND;
    turns(1);
    ASSERT_NEAR(drop->y() - last, perTurn, 0.15 * perTurn) << "at " << last;
  }
}

TEST_F(ViewsTest, PointsThatMeetAreAddedUp) {
  FlyWords words;
  const auto texts = [&words] {
    std::vector<std::string> all;
    for (const auto& child : words.children())
      if (const auto label = std::dynamic_pointer_cast<Container>(child))
        all.push_back(std::dynamic_pointer_cast<TextField>(label->childAt(0))->text());
    return all;
  };
  words.score(60, ItemColor::RED, {96, 96});
  words.score(0, ItemColor::RED, {400, 400});
  words.score(90, ItemColor::BLUE, {96, 96});
  words.score(30, ItemColor::RED, {400, 400});
  EXPECT_EQ(texts(), (std::vector<std::string>{"150", "30"}));
}

TEST_F(ViewsTest, PicturesAreNamedAfterKindColorStageAndWhatIsHidden) {
  AnimatedGame screen(*device, {"RGBKRG", "GBRGBR", "RGBRGB"});
  screen.game.setType(LevelType::FIND_HIDDEN);
  screen.game.config->levelVariant.preferredNumberOfRabbits = 1;
  screen.game.config->levelVariant.preferredNumberOfFireFlies = 1;
  screen.game.put(0, 0, TIMED_HORIZONTAL);
  screen.game.put(1, 0, CHARGED_BIG_BOMB);
  screen.game.put(4, 0, PAINT);
  screen.game.put(5, 0, COLOR_BOMB);
  for (int x = 0; x < 5; ++x)
    screen.game.put(x, 2, x == 1 ? ICE_2 : ICE_1);
  screen.game.put(0, 2, HIDDEN_TARGET_2x1);
  screen.game.put(2, 2, HIDDEN_FLY_2x1);
  screen.game.put(5, 2, WHITE_STORM_2);
  screen.start();

  const auto nameAt = [&screen](int x, int y) {
    const CellModel& cell = screen.game.cell(x, y);
    const BaseModel* model =
        cell.blockers.empty() ? static_cast<BaseModel*>(cell.item) : cell.blockers.front();
    const auto view = screen.views.field().getByData(model->getFieldObjectData());
    return view ? view->idleName() : "";
  };
  const std::vector<std::string> expected[] = {
      {"horizontal_r_idle", "bomb_active_g_idle", "default_b_idle", "default_k_idle", "paint_r_idle",
       "color_bomb_idle"},
      {"ice4_idle", "ice2_idle", "ice3_idle", "ice3_idle", "ice1_idle", "white_speakers2_idle"}};
  for (const int x : {0, 1, 2, 3, 4, 5}) {
    EXPECT_EQ(nameAt(x, 0), expected[0][static_cast<std::size_t>(x)]);
    EXPECT_EQ(nameAt(x, 2), expected[1][static_cast<std::size_t>(x)]);
  }
}

TEST_F(ViewsTest, AnimalsComeToLifeWhenTheirFramesHaveCome) {
  AnimatedGame screen(*device, {"GR", "RG"});
  screen.start();
  const auto framesAt = [&screen](int x, int y) {
    return screen.views.field().getItemFromCell(x, y)->currentImage()->frameCount();
  };
  EXPECT_EQ(framesAt(0, 0), 0);
  for (const char* name : {"idle-frog-idle_0", "idle-frog-idle_1"})
    Framework::assetManager().addAsset(
        name, std::make_shared<Texture>(device->renderer().createTexture(Bitmap(2, 2))));
  Framework::dispatchEventWith(FwEventType::EXTRA_ASSETS_LOADED);
  EXPECT_EQ(framesAt(0, 0), 2);
  EXPECT_EQ(framesAt(1, 0), 0);
}

TEST_F(ViewsTest, AuthorsSeeTheCheapestWayOfABubble) {
  AnimatedGame screen(*device, {"RGB", "GBR", "BRG"});
  screen.game.setType(LevelType::CROSS_LINE);
  screen.game.put(0, 0, BUBBLE);
  screen.game.put(0, 1, CLOUD_6);
  screen.game.config->levelVariant.saveBubble = {{0, {{0, 2, 0, 1}}}};
  screen.start();
  FieldOverlays& overlays = screen.views.overlays();
  overlays.showGrid();
  overlays.showPathFinder();
  EXPECT_FALSE(overlays.isGridVisible());

  const Container& layer = screen.views.field().getLayerByZOrder(300);
  ASSERT_EQ(layer.childCount(), 1);
  const auto& path = std::dynamic_pointer_cast<Container>(layer.childAt(0))->children();
  const auto steps = std::ranges::count_if(
      path, [](const auto& node) { return std::dynamic_pointer_cast<Quad>(node) != nullptr; });
  EXPECT_EQ(steps, 4);  // round the cloud
  EXPECT_EQ(path.size(), 4u + 9u);
  overlays.hidePathFinder();
  EXPECT_EQ(layer.childCount(), 0);
}

TEST(AssetsTest, NamesThePicturesOfThings) {
  const std::pair<std::string, std::string> CASES[] = {
      {Assets::getBoosterIcon("pfb_stripe"), "icon_vertical"},
      {Assets::getBoosterButton("gb_swap"), "booster_swap_btn"},
      {Assets::getBoosterButton("pfb_fly"), ""},
      {Assets::getBoosterCursor("gb_bomb"), "icon_gb_bomb"},
      {Assets::getBoosterCursor("sb_fly"), ""},
      {Assets::getItemIcon("red"), "color_icon_red"},
      {Assets::getItemIcon("bomb"), "icon_bomb"},
      {Assets::getItemIcon("stone"), ""},
      {Assets::getLevelIconNameByType("clean_tiles"), "level_icon_clean_tiles_big"},
      {Assets::getLevelTargetIconName("battle"), "level_icon_battle"},
      {Assets::getLevelIconNameByType("on_score"), ""},
      {Assets::getMikeByPlace(3), "mike_bronze"},
      {Assets::getMikeByPlace(4), ""},
      {Assets::getPackIconByName("special_pack_2.5"), "special_pack_2"},
      {Assets::getPackIconByName("easter"), "special_pack_0"},
  };
  for (const auto& [name, expected] : CASES)
    EXPECT_EQ(name, expected);
}

}  // namespace
}  // namespace ravelo
