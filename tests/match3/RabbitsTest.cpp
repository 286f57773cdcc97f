#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "match3/LevelFixture.h"
#include "match3/damage/DamageChain.h"
#include "match3/matching/DropsComboData.h"
#include "match3/modes/HiddenRabbitsGameMode.h"

namespace ravelo {
namespace {

using enum ObjectType;

TEST(StuckRabbitsGameMode, FreesEveryStuckDrop) {
  LevelFixture game({"RGR", "GRG", "RGR"});
  game.setType(LevelType::GET_STUCK);
  game.put(0, 2, STUCK);
  game.put(0, 2, ICE_BLOCK_2);
  game.put(2, 2, STUCK);
  game.put(2, 2, ANTI_MOVE);
  game.start();
  const GameModeBase& mode = game.level->gameMode();
  EXPECT_EQ(mode.targetCount(), 2);
  EXPECT_EQ(mode.weighFireFlyTarget(game.cell(0, 2)), 100);
  EXPECT_EQ(mode.weighFireFlyTarget(game.cell(2, 2)), 80);
  game.settle();
  EXPECT_EQ(mode.currentCount(), 0);
  game.level->makeChaneDestroyTargets({{game.cell(2, 2).getOnTop()}}, false);
  EXPECT_EQ(mode.currentCount(), 1);
  EXPECT_EQ(game.records(DropActionType::COLLECT_STUCK).size(), 1u);
}

TEST(StuckRabbitsGameMode, HintsGoForWhatCoversStuckDrops) {
  const struct {
    std::vector<ObjectType> beside;
    int weight;
  } cases[] = {{{STUCK}, 400},
               {{STUCK, ICE_BLOCK_2}, 400 + 100},
               {{STUCK, ICE_BLOCK_3}, 200 + 100},
               {{STUCK, ANTI_MOVE}, 400 + 50},
               {{STONE}, 50},
               {{SAND_1}, 50},
               {{DUST}, 0}};
  for (const auto& test : cases) {
    LevelFixture game({"...", "..."});
    game.setType(LevelType::GET_STUCK);
    for (const ObjectType type : test.beside)
      game.put(1, 1, type);
    game.start();
    DropsBaseData move;
    for (const int cell : {0, 1})
      move.cells.add(cell);
    EXPECT_EQ(game.level->gameMode().weighMove(move), test.weight) << (&test - cases);
    move.cells.add(3);  // also beside the cell
    EXPECT_EQ(game.level->gameMode().weighMove(move), 2 * test.weight) << (&test - cases);
  }
}

// Letters: "i" and "I" thin and thick ice, "#" no part of the board.
struct HiddenLevel : LevelFixture {
  HiddenLevel(const std::vector<std::string_view>& rows, int rabbits, int boxes)
      : LevelFixture(std::vector<std::string_view>(rows.size(),
                                                   std::string_view(".........").substr(0, rows[0].size()))) {
    setType(LevelType::FIND_HIDDEN);
    config->levelVariant.preferredNumberOfRabbits = rabbits;
    config->levelVariant.preferredNumberOfFireFlies = boxes;
    for (int y = 0; y < static_cast<int>(rows.size()); ++y)
      for (int x = 0; x < static_cast<int>(rows[0].size()); ++x) {
        const char letter = rows[static_cast<std::size_t>(y)][static_cast<std::size_t>(x)];
        if (letter == 'i') put(x, y, ICE_1);
        if (letter == 'I') put(x, y, ICE_2);
        if (letter == '#') put(x, y, 40000);
      }
  }
  HiddenRabbitsGameMode& mode() const { return dynamic_cast<HiddenRabbitsGameMode&>(level->gameMode()); }
  const RabbitMemory& memory() const { return mode().rabbitMemory(); }
  // Hits the ice in these cells.
  void hit(std::initializer_list<FieldCoord> cells) {
    const StepRef step = level->steps().makeStep();
    for (const FieldCoord coord : cells)
      level->damage().destroyTarget(*field().getCell(coord)->getBlockerByRootType(ICE), *step);
    level->damage().endStep();
    hits = step;
  }

  StepRef hits;
};

const std::vector<std::string_view> ICE_FIELD(9, "iiiiiiiii");

TEST(HiddenRabbitsGameMode, HidesWhatFitsUnderTheIce) {
  struct Mark {
    int x, y;
    ObjectType type;
  };
  const struct {
    std::vector<std::string_view> ice;
    std::vector<Mark> marks;
    int rabbits;     // placed, of three wanted
    FieldCoord box;  // where one must or must not be
    bool hasBox;
  } cases[] = {
      {ICE_FIELD, {}, 0, {0, 0}, false},
      {ICE_FIELD, {{8, 0, HIDDEN_TARGET_2x1}, {0, 8, HIDDEN_TARGET_1x2}}, 0, {0, 0}, false},  // over the edge
      {{"i#", "ii"}, {{0, 0, HIDDEN_TARGET_2x1}, {0, 0, HIDDEN_TARGET_1x2}}, 1, {0, 0}, false},
      {{"iii", "i.i"}, {{0, 0, HIDDEN_TARGET_2x1}, {1, 1, HIDDEN_FLY_2x1}}, 1, {1, 1}, true},
      {{"iii", "..i"}, {{0, 1, HIDDEN_TARGET_2x1}, {0, 0, HIDDEN_FLY_1x2}}, 0, {0, 0}, false},
      {ICE_FIELD,
       {{0, 0, HIDDEN_TARGET_1x2}, {0, 0, HIDDEN_TARGET_2x4}, {1, 3, HIDDEN_TARGET_4x2}},
       1,
       {0, 0},
       false},
      {ICE_FIELD,
       {{0, 0, HIDDEN_TARGET_1x2},
        {2, 0, HIDDEN_TARGET_1x2},
        {4, 0, HIDDEN_TARGET_1x2},
        {6, 0, HIDDEN_TARGET_1x2}},
       3,
       {0, 0},
       false},
  };
  for (const auto& test : cases) {
    HiddenLevel game(test.ice, 3, 1);
    for (const Mark& mark : test.marks)
      game.put(mark.x, mark.y, mark.type);
    game.start();
    EXPECT_EQ(game.mode().targetCount(), test.rabbits) << (&test - cases);
    EXPECT_EQ(game.memory().hasFireFlyAtCoord(test.box), test.hasBox) << (&test - cases);
    EXPECT_EQ(game.mode().isWin(), test.rabbits == 0) << (&test - cases);
  }
}

TEST(HiddenRabbitsGameMode, ARabbitIsFoundWhenAllItsIceIsGone) {
  HiddenLevel game({"iI.", "iii"}, 1, 0);
  game.put(1, 0, HIDDEN_TARGET_2x1);  // half of it shows
  game.start();
  EXPECT_TRUE(game.memory().getRabbitFromCoord({1, 0})->naked);
  EXPECT_TRUE(game.mode().isTarget(*game.cell(2, 0).getBlockerOnTop()));
  game.hit({{0, 0}, {1, 0}});
  EXPECT_EQ(game.mode().currentCount(), 0);  // thick ice gets thin first
  game.hit({{1, 0}});
  EXPECT_EQ(game.mode().currentCount(), 1);
  EXPECT_TRUE(game.mode().isWin());
  EXPECT_FALSE(game.mode().isTarget(*game.cell(1, 1).getBlockerOnTop()));
  EXPECT_TRUE(game.cell(1, 0).blockers.empty());
  EXPECT_EQ(game.drop(1, 0), nullptr);  // the drops over it go too
  EXPECT_EQ(game.drop(2, 0), nullptr);
  const auto records = game.hits->records();
  const auto found = std::find_if(records.begin(), records.end(), [](const ActionData& record) {
    return record.key == DropActionType::COLLECT_HIDDEN;
  });
  ASSERT_NE(found, records.end());
  EXPECT_EQ(found->score, 2 * 2000 + 3 * 20);
}

TEST(HiddenRabbitsGameMode, ABoxSendsAFireFlyFromEachOfItsCells) {
  HiddenLevel game(ICE_FIELD, 0, 1);
  game.put(2, 2, HIDDEN_FLY_4x2);
  game.start();
  std::vector<std::vector<BaseModel*>> ice(1);
  for (int x = 2; x < 6; ++x)
    for (int y = 2; y < 4; ++y)
      ice[0].push_back(game.cell(x, y).getBlockerByRootType(ICE));
  game.steps.clear();
  game.level->makeChaneDestroyTargets(ice, false);

  std::set<std::pair<int, int>> starts;
  std::int32_t last = 0;
  for (const StepRef& step : game.steps) {
    const std::size_t before = starts.size();
    for (const ActionData& record : step->records())
      if (record.key == DropActionType::FIRE_FLY_MOVE && record.color == ItemColor::FERN &&
          record.id > last) {
        last = record.id;
        starts.insert({record.fromX, record.fromY});
      }
    EXPECT_LE(starts.size(), before + 1);
  }
  ASSERT_EQ(starts.size(), 8u);
  EXPECT_EQ(*starts.begin(), std::pair(2, 2));
  EXPECT_EQ(*starts.rbegin(), std::pair(5, 3));
}

// The stripe that goes off with the first ice clears all the rest.
TEST(HiddenRabbitsGameMode, RabbitsFoundByOneBlastCountOnceEach) {
  HiddenLevel game({"iiiiiii"}, 3, 1);
  game.put(0, 0, HORIZONTAL);
  for (const int x : {0, 2, 5})
    game.put(x, 0, HIDDEN_TARGET_2x1);
  game.start();
  game.hit({{0, 0}});
  EXPECT_EQ(game.mode().currentCount(), 3);
  EXPECT_EQ(
      std::count_if(game.hits->records().begin(), game.hits->records().end(),
                    [](const ActionData& record) { return record.key == DropActionType::COLLECT_HIDDEN; }),
      3);
}

TEST(HiddenRabbitsGameMode, HintsAndFireFliesBreakTheIce) {
  HiddenLevel game({"iIiI", "iI.i"}, 1, 0);
  game.put(2, 0, HIDDEN_TARGET_2x1);
  game.start();
  const std::pair<int, int> hints[] = {{0, 100}, {1, 200}, {2, 300}, {3, 200}, {6, 0}};
  for (const auto& [cell, weight] : hints) {
    DropsBaseData move;
    move.cells.add(cell);
    EXPECT_EQ(game.mode().weighMove(move), weight) << cell;
  }
  EXPECT_EQ(game.mode().weighFireFlyTarget(game.cell(1, 0)), 100);
  EXPECT_EQ(game.mode().weighFireFlyTarget(game.cell(2, 1)), 0);
  game.hit({{2, 0}});
  DropsBaseData move;
  move.cells.add(3);
  EXPECT_EQ(game.mode().weighMove(move), 300);  // half of the rabbit shows
  EXPECT_EQ(game.mode().weighFireFlyTarget(game.cell(2, 0)), 0);
}

}  // namespace
}  // namespace ravelo
