#include <gtest/gtest.h>

#include <string>

#include "match3/board/FieldModel.h"
#include "match3/damage/DamageMap.h"
#include "match3/turn/GameCommunicator.h"

namespace ravelo {
namespace {

using enum DamageMapKind;

// A board of seven by five cells, all in the window.
struct DamageMapTest : testing::Test {
  static constexpr int WIDTH = 7, HEIGHT = 5;
  ModelFactory models;
  GameCommunicator communicator;
  FieldModel field{WIDTH, HEIGHT, models, communicator};
  DamagePull hit{WIDTH * HEIGHT};
  DamageMap map;

  void SetUp() override {
    field.activeBoardArea.setTarget({3, 2});
    field.connectCells();
  }
  ItemModel& drop(int x, int y, ItemColor color, ObjectType type = ObjectType::DEFAULT) {
    ItemModel& item = models.createItem(type, color);
    field.setItemToCell(*field.getCell(x, y), item);
    return item;
  }
  BlockerModel& blocker(int x, int y, ObjectType type) {
    BlockerModel& made = models.createBlocker(type);
    field.setBlockerToCell(x, y, made);
    return made;
  }
  void fill(ItemColor color) {
    for (int y = 0; y < HEIGHT; ++y)
      for (int x = 0; x < WIDTH; ++x)
        drop(x, y, color);
  }
  void create(DamageMapKind kind, DamageMapData data) {
    hit.reset();
    map.create(kind, data, field, hit);
  }
  // "x,y:type" of each target, in order.
  std::string targets() const {
    std::string text;
    for (const BaseModel* target : map.targets)
      text += std::to_string(target->x) + "," + std::to_string(target->y) + ":" +
              std::string(target->traits().name) + " ";
    if (!text.empty()) text.pop_back();
    return text;
  }
};

TEST_F(DamageMapTest, CoversItsShape) {
  fill(ItemColor::RED);
  drop(1, 2, ItemColor::NONE, ObjectType::STONE);  // stripes end here
  struct Case {
    DamageMapKind kind;
    FieldCoord center;
    std::vector<std::string_view> covered;
  };
  const Case cases[] = {
      {ACTIVATE, {3, 2}, {".......", ".......", "...x...", ".......", "......."}},
      {ACTIVATE_HORIZONTAL_STRIPE, {4, 2}, {".......", ".......", ".xxxxxx", ".......", "......."}},
      {ACTIVATE_HORIZONTAL_STRIPE, {0, 2}, {".......", ".......", "xx.....", ".......", "......."}},
      {ACTIVATE_VERTICAL_STRIPE, {1, 0}, {".x.....", ".x.....", ".x.....", ".......", "......."}},
      {ACTIVATE_BOMB, {0, 0}, {"xx.....", "xx.....", ".......", ".......", "......."}},
      {ACTIVATE_BIG_BOMB, {4, 3}, {".......", "..xxxxx", "..xxxxx", "..xxxxx", "..xxxxx"}},
      {STRIPE_CROSS, {3, 2}, {"...x...", "...x...", ".xxxxxx", "...x...", "...x..."}},
      {TRIPLE_STRIPE_CROSS, {2, 2}, {".xxx...", "xxxxxxx", ".xxxxxx", "xxxxxxx", ".xxx..."}},
      {FULL, {3, 2}, {"xxxxxxx", "xxxxxxx", "xxxxxxx", "xxxxxxx", "xxxxxxx"}},
      {TAKE_OFF, {3, 2}, {".......", ".......", ".......", ".......", "......."}},
  };
  for (const Case& c : cases) {
    create(c.kind, {.center = c.center});
    std::vector<std::string> covered(HEIGHT, std::string(WIDTH, '.'));
    for (const BaseModel* target : map.targets) {
      char& mark = covered[static_cast<std::size_t>(target->y)][static_cast<std::size_t>(target->x)];
      EXPECT_EQ(mark, '.') << "taken twice";
      mark = 'x';
      EXPECT_TRUE(hit.isDamageIn(field.getCell(target->coord())->index));
    }
    EXPECT_EQ(covered, std::vector<std::string>(c.covered.begin(), c.covered.end()))
        << "map " << static_cast<int>(c.kind);
  }
  create(ACTIVATE_HIDDEN, {.center = {5, 3}, .sizeX = 3, .sizeY = 2});
  EXPECT_EQ(targets(), "5,3:default 6,3:default 5,4:default 6,4:default");
}

TEST_F(DamageMapTest, TakesEachCellOnceAndStopsAtShields) {
  drop(1, 1, ItemColor::RED);
  blocker(1, 1, ObjectType::ICE_1);
  blocker(1, 1, ObjectType::VINE_1);  // under the ice
  drop(2, 1, ItemColor::RED);
  blocker(2, 1, ObjectType::CLOUD_2);
  drop(3, 1, ItemColor::RED, ObjectType::CHARGED_BOMB);
  map.create(ACTIVATE_BOMB, {.center = {2, 1}}, field, hit);
  EXPECT_EQ(targets(), "1,1:default 1,1:ice_1 2,1:cloud_2");
  EXPECT_FALSE(hit.isDamageIn(field.getCell(3, 1)->index)) << "nothing was taken there";
  map.create(FULL, {}, field, hit);
  EXPECT_EQ(targets(), "");

  blocker(0, 0, ObjectType::ANTI_MOVE);
  drop(0, 0, ItemColor::RED);
  create(FULL, {});
  EXPECT_EQ(targets(), "0,0:anti_move 1,1:default 1,1:ice_1 2,1:cloud_2");
  create(DOUBLE_FULL, {});  // goes through locks
  EXPECT_EQ(targets(), "0,0:anti_move 0,0:default 1,1:default 1,1:ice_1 2,1:cloud_2");
}

TEST_F(DamageMapTest, SplashesBelowRightAboveLeft) {
  fill(ItemColor::RED);
  for (const FieldCoord cell : {FieldCoord{2, 1}, {1, 2}, {2, 3}, {3, 2}})
    blocker(cell.x, cell.y, ObjectType::ICE_BLOCK_2);
  create(SPLASH, {.center = {2, 2}});
  EXPECT_EQ(targets(), "2,3:ice_block_2 3,2:ice_block_2 2,1:ice_block_2 1,2:ice_block_2");

  // A cloud and a stone feel matches only; a lock feels what the object below it would.
  drop(5, 3, ItemColor::NONE, ObjectType::STONE);
  blocker(6, 2, ObjectType::CLOUD_1);
  blocker(5, 1, ObjectType::ICE_BLOCK_1);
  blocker(5, 1, ObjectType::VINE_2);
  blocker(4, 2, ObjectType::VINE_2);
  create(SPLASH, {.center = {5, 2}});
  EXPECT_EQ(targets(), "5,1:vine_2");
  create(MATCHING_SPLASH, {.center = {5, 2}});
  EXPECT_EQ(targets(), "5,3:stone 6,2:cloud_1");
}

// Five red drops in row 0, three blue in row 1, four green in row 2.
TEST_F(DamageMapTest, PicksColors) {
  using enum ItemColor;
  for (int x = 0; x < 5; ++x)
    drop(x, 0, RED);
  for (int x = 0; x < 3; ++x)
    drop(x, 1, BLUE);
  drop(0, 2, GREEN);
  drop(1, 2, GREEN, ObjectType::VERTICAL);
  drop(2, 2, GREEN, ObjectType::HORIZONTAL);
  drop(3, 2, GREEN, ObjectType::TIMED_BOMB);
  blocker(0, 0, ObjectType::CLOUD_1);    // protects from every colour
  blocker(1, 0, ObjectType::ANTI_MOVE);  // from colour bombs, in the drop's place
  blocker(2, 0, ObjectType::ICE_1);
  struct Case {
    DamageMapKind kind;
    ItemColor master, slave;
    std::string_view targets;
    ItemColor color, masterColor;
  };
  const std::string_view reds = "1,0:default 2,0:default 3,0:default 4,0:default";
  const std::string_view blues = "0,1:default 1,1:default 2,1:default";
  const std::string_view greens = "0,2:default 1,2:vertical 2,2:horizontal";
  const std::string redsAndBlues = std::string(reds) + " " + std::string(blues);
  const std::string bluesAndGreens = std::string(blues) + " " + std::string(greens);
  const Case cases[] = {
      {ACTIVATE_COLOR_BOMB, NONE, NONE, "1,0:anti_move 2,0:default 2,0:ice_1 3,0:default 4,0:default", RED,
       NONE},
      {ACTIVATE_PAINT, GREEN, NONE, reds, RED, GREEN},
      {ACTIVATE_PAINT, RED, NONE, greens, GREEN, RED},
      {COLOR, NONE, GREEN, greens, GREEN, NONE},
      {COLOR_BOOSTER, RED, NONE, "1,0:default 1,0:anti_move 2,0:default 2,0:ice_1 3,0:default 4,0:default",
       RED, RED},
      {COLOR_BOOSTER, NONE, NONE, "", NONE, NONE},
      {PAINT, GREEN, BLUE, blues, GREEN, GREEN},
      {PAINT, BLUE, BLUE, reds, BLUE, BLUE},  // the other drop has the colour already
      {FULL_PAINT, RED, RED, bluesAndGreens, RED, RED},
      {TRANSFORM_AND_PAINT, BLUE, GREEN, bluesAndGreens, BLUE, BLUE},
      {TRANSFORM_AND_PAINT, BLUE, BLUE, redsAndBlues, BLUE, BLUE},
      {TRANSFORM, NONE, GREEN, "0,2:default 1,2:vertical", GREEN, GREEN},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE("map " + std::to_string(static_cast<int>(c.kind)));
    create(c.kind,
           {.center = {}, .masterColor = c.master, .slaveType = ObjectType::VERTICAL, .slaveColor = c.slave});
    EXPECT_EQ(targets(), c.targets);
    EXPECT_EQ(map.color, c.color);
    EXPECT_EQ(map.masterColor, c.masterColor);
  }

  field.getItem(3, 2)->detonationDelay = 0;
  blocker(3, 2, ObjectType::ANTI_MOVE);
  create(ACTIVATE_TIMED, {});
  EXPECT_EQ(targets(), "3,2:timed_bomb 3,2:anti_move");
}

}  // namespace
}  // namespace ravelo
