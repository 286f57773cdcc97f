#include <gtest/gtest.h>

#include <algorithm>
#include <set>
#include <string>

#include "match3/LevelFixture.h"
#include "match3/mixes/MixMaker.h"

namespace ravelo {
namespace {

using enum ObjectType;

// Two specials lie side by side in the middle of a quiet board: yellow at (3, 2), green at (4, 2).
struct MixMakerTest : testing::Test {
  LevelFixture game{{"RGOGRGO", "GOGRGOR", "ORCYGRG", "GOGOGRO", "RGOGRGR"}};

  // The player moves the first onto the second.
  ActionData mix(ObjectType first, ObjectType second) {
    game.put(3, 2, first);
    game.put(4, 2, second);
    game.start();
    EXPECT_TRUE(game.swap(3, 2, 4, 2));
    const std::vector<ActionData> mixes = game.records(DropActionType::MIX);
    EXPECT_EQ(mixes.size(), 1u);
    return mixes.empty() ? ActionData() : mixes[0];
  }
  // The records of the step that comes so many steps after the mix.
  std::vector<ActionData> stepAfterMix(std::size_t distance) const {
    for (std::size_t i = 0; i + distance < game.steps.size(); ++i)
      for (const ActionData& record : game.steps[i]->records())
        if (record.key == DropActionType::MIX) {
          const auto records = game.steps[i + distance]->records();
          return {records.begin(), records.end()};
        }
    return {};
  }
};

TEST_F(MixMakerTest, KnowsEveryPair) {
  struct Case {
    ObjectType first, second;
    std::string_view name;
  };
  const Case cases[] = {
      {PAINT, PAINT, "DOUBLE_PAINT"},
      {COLOR_BOMB, PAINT, "PAINT_PLUS_COLOR_BOMB"},
      {COLOR_BOMB, COLOR_BOMB, "DOUBLE_COLOR_BOMB"},
      {PAINT, BOMB, "PAINT_PLUS_BOMB"},
      {VERTICAL, PAINT, "PAINT_PLUS_STRIPE"},
      {PAINT, FLY, "PAINT_PLUS_FIREFLY"},
      {BOMB, COLOR_BOMB, "BOMB_PLUS_COLOR_BOMB"},
      {COLOR_BOMB, HORIZONTAL, "STRIPE_PLUS_COLOR_BOMB"},
      {FLY, COLOR_BOMB, "FIREFLY_PLUS_COLOR_BOMB"},
      {BOMB, VERTICAL, "STRIPE_PLUS_BOMB"},
      {BOMB, BOMB, "DOUBLE_BOMB"},
      {DEFAULT, PAINT, "PAINT_ACTIVATE"},
      {COLOR_BOMB, CONTAINER, "COLOR_BOMB_ACTIVATE"},
      {HORIZONTAL, VERTICAL, "DOUBLE_STRIPE"},
      {FLY, BOMB, "FIREFLY_PLUS_BOMB"},
      {HORIZONTAL, FLY, "FIREFLY_PLUS_STRIPE"},
      {FLY, FLY, "DOUBLE_FIREFLY"},
      {DEFAULT, BOMB, ""},
      {DEFAULT, DEFAULT, ""},
      {HORIZONTAL, TIMED_HORIZONTAL, ""},
      {STONE, COLOR_BOMB, ""},
  };
  for (const Case& c : cases) {
    EXPECT_EQ(nameOf(MixMaker::getMix(c.first, c.second)), c.name);
    EXPECT_EQ(nameOf(MixMaker::getMix(c.second, c.first)), c.name);
  }
}

TEST_F(MixMakerTest, FindsPossibleMixesTheStrongestFirst) {
  game.put(0, 0, HORIZONTAL);
  game.put(1, 0, VERTICAL);
  game.put(5, 3, BOMB);
  game.put(5, 4, BOMB);
  game.put(3, 2, COLOR_BOMB);
  game.put(2, 2, ANTI_MOVE);  // no drop can be moved from or to here
  game.start();
  std::string found;
  for (const DropsBaseData& move : MixMaker::getAllMixes(game.field()))
    found += std::string(nameOf(move.mix)) + " " + std::to_string(move.moveFrom.x) +
             std::to_string(move.moveFrom.y) + std::to_string(move.moveTo.x) + std::to_string(move.moveTo.y) +
             " ";
  EXPECT_EQ(found,
            "DOUBLE_BOMB 5354 COLOR_BOMB_ACTIVATE 3132 COLOR_BOMB_ACTIVATE 3242 COLOR_BOMB_ACTIVATE 3233 "
            "DOUBLE_STRIPE 0010 ");
  EXPECT_TRUE(MixMaker::hasMix(game.field()));
}

// Two bombs lie on both sides of the window's lower edge.
TEST_F(MixMakerTest, MixesNothingBeyondTheWindow) {
  LevelFixture tall(std::vector<std::string_view>(12, "RGO"));
  tall.put(1, 8, BOMB);
  tall.put(1, 9, BOMB);
  tall.start();
  tall.field().activeBoardArea.setTarget({1, 4});
  EXPECT_FALSE(MixMaker::hasMix(tall.field()));
  tall.field().activeBoardArea.setTarget({1, 5});
  EXPECT_TRUE(MixMaker::hasMix(tall.field()));
}

// The colour bomb leads, whoever was moved; the other drop stays and goes with its colour.
TEST_F(MixMakerTest, ColorBombTakesAColor) {
  const ActionData record = mix(DEFAULT, COLOR_BOMB);
  EXPECT_EQ(record.mix, MixType::COLOR_BOMB_ACTIVATE);
  EXPECT_EQ(record.masterType, COLOR_BOMB);
  EXPECT_EQ(record.color, ItemColor::YELLOW);
  ASSERT_EQ(record.targets().size(), 1u);
  EXPECT_EQ(record.score, 60);
  EXPECT_EQ(stepAfterMix(1)[0].target, record.targets()[0]);
}

TEST_F(MixMakerTest, TwoBombsLeaveABigOne) {
  const ActionData record = mix(BOMB, BOMB);
  EXPECT_EQ(record.toX, 4) << "round the bomb that was moved";
  EXPECT_EQ(record.targets().size(), 23u);
  const std::vector<ActionData> hits = game.records(DropActionType::DESTROY);
  EXPECT_TRUE(std::any_of(hits.begin(), hits.end(),
                          [](const ActionData& hit) { return hit.target.type == CHARGED_BIG_BOMB; }));
}

// Both specials are gone when the targets are chosen, and the new ones go off one a step.
TEST_F(MixMakerTest, PaintedStripesGoOffOneByOne) {
  const ActionData record = mix(PAINT, VERTICAL);
  EXPECT_EQ(record.color, ItemColor::YELLOW);
  EXPECT_EQ(record.score, 0);
  std::set<ObjectType> types;
  for (const FieldObjectData& drop : record.targets()) {
    EXPECT_EQ(drop.color, ItemColor::YELLOW);
    types.insert(drop.type);
  }
  EXPECT_EQ(record.targets().size(), 13u) << "the green drops";
  EXPECT_EQ(types, (std::set{TIMED_HORIZONTAL, TIMED_VERTICAL}));
  for (std::size_t i = 1; i <= record.targets().size(); ++i) {
    const std::vector<ActionData> step = stepAfterMix(i);
    EXPECT_EQ(std::count_if(step.begin(), step.end(),
                            [](const ActionData& hit) {
                              return hit.key == DropActionType::DESTROY && traits(hit.target.type).timed;
                            }),
              1)
        << "step " << i;
  }
}

TEST_F(MixMakerTest, TwoColorBombsClearTheBoardInRings) {
  game.put(4, 2, ICE_1);
  const ActionData record = mix(COLOR_BOMB, COLOR_BOMB);
  EXPECT_EQ(record.targets().size(), 34u) << "33 drops and the ice under the master";
  const std::size_t rings[] = {7, 16, 5, 5};  // distances 1 to 4 from (4, 2)
  for (std::size_t i = 0; i < std::size(rings); ++i)
    EXPECT_EQ(stepAfterMix(i + 1).size(), rings[i]) << "ring " << i + 1;
  EXPECT_EQ(game.cell(4, 2).getBlockerOnTop()->type, ICE_1);
}

TEST_F(MixMakerTest, FireFliesCarryTheOtherDrop) {
  const ActionData record = mix(BOMB, FLY);
  EXPECT_EQ(record.masterType, FLY);
  EXPECT_TRUE(record.targets().empty());
  const std::vector<ActionData> dives = game.records(DropActionType::FIRE_FLY_DIVE);
  ASSERT_EQ(dives.size(), 1u);
  EXPECT_EQ(dives[0].type, BOMB);
  EXPECT_EQ(dives[0].color, ItemColor::YELLOW);
}

}  // namespace
}  // namespace ravelo
