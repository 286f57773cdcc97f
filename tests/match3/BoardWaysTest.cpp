#include <gtest/gtest.h>

#include "match3/actions/ActionData.h"
#include "match3/board/FieldModel.h"
#include "match3/board/FloodManager.h"
#include "match3/board/Grapher.h"
#include "match3/turn/GameCommunicator.h"

namespace ravelo {
namespace {

struct BoardWaysTest : testing::Test {
  ModelFactory models;
  GameCommunicator communicator;
  ActionStepPool pool;
  StepRef step = pool.makeStep();

  void blocker(FieldModel& field, int x, int y, ObjectType type) {
    field.setBlockerToCell(x, y, models.createBlocker(type));
  }
};

TEST_F(BoardWaysTest, WaysCostWhatStandsOnThem) {
  FieldModel field(7, 1, models, communicator);
  ItemModel& bubble = models.createItem(ObjectType::BUBBLE, ItemColor::NONE);
  field.setItemToCell(*field.getCell(0, 0), bubble);
  field.setItemToCell(*field.getCell(2, 0), models.createItem(ObjectType::DEFAULT, ItemColor::RED));
  blocker(field, 3, 0, ObjectType::CLOUD_3);
  field.setFlooded(*field.getCell(4, 0), true);
  blocker(field, 5, 0, ObjectType::ICE_2);  // lies under the drops
  field.close(*field.getCell(6, 0));

  Grapher graph(field);
  graph.search({0, 0});
  constexpr int COSTS[] = {0, 1, 3, 7, 7, 8, 0};
  for (int x = 0; x < 7; ++x)
    EXPECT_EQ(graph.getPathCost({x, 0}), COSTS[x]) << x;
  EXPECT_EQ(graph.getCost({6, 0}), Grapher::CLOSED);
}

TEST_F(BoardWaysTest, WaysGoRoundObstaclesAndThroughPipes) {
  FieldModel field(5, 2, models, communicator);
  blocker(field, 1, 0, ObjectType::CLOUD_3);
  field.close(*field.getCell(3, 0));
  field.close(*field.getCell(3, 1));
  Grapher round(field);
  round.search({0, 0});
  EXPECT_EQ(round.getPath({2, 0}), (std::vector<FieldCoord>{{2, 0}, {2, 1}, {1, 1}, {0, 1}, {0, 0}}));
  EXPECT_EQ(round.getPathCost({4, 0}), 0);

  const Portal in{"in", {0, 0}, {0, -1}, FieldCoord{4, 1}}, out{"out", {4, 1}, {0, 1}, FieldCoord{0, 0}};
  field.setupPortal(*field.getCell(0, 0), in);
  field.setupPortal(*field.getCell(4, 1), out);
  Grapher piped(field);
  piped.search({0, 0});
  EXPECT_EQ(piped.getPath({4, 0}), (std::vector<FieldCoord>{{4, 0}, {4, 1}, {0, 0}}));
  piped.search({4, 0});
  EXPECT_EQ(piped.getPathCost({0, 1}), 3);
}

TEST_F(BoardWaysTest, MistClearsRowByRow) {
  FieldModel field(3, 4, models, communicator);
  field.connectCells();
  field.close(*field.getCell(2, 2));
  for (const FieldCoord mist : {FieldCoord{0, 2}, {1, 2}, {0, 3}, {1, 3}, {2, 3}})
    field.setFlooded(*field.getCell(mist), true);
  field.connectCells();
  // The second row of the list also names a cell that never had any mist.
  FloodManager flood(field, {{{{1, 2}, {0, 2}, {2, 2}}}, {{{0, 3}, {1, 3}, {2, 3}, {0, 0}}}});
  const CellModel& cleared = *field.getCell(1, 2);
  EXPECT_EQ(cleared.direction, Direction::UP);

  flood.floodRow(*step);
  EXPECT_FALSE(flood.isFloodAllCell());
  EXPECT_EQ(cleared.direction, Direction::DOWN);
  EXPECT_EQ(field.getCell(1, 3)->direction, Direction::UP);
  // The cleared cell and the mist below it push against each other: neither feeds the other.
  ASSERT_EQ(cleared.getTilesLeadingToSelfByFall().size(), 1u);
  EXPECT_EQ(cleared.getTilesLeadingToSelfByFall()[0], field.getCell(1, 1));
  EXPECT_EQ(field.getCell(1, 3)->getTilesLeadingToSelfByFall().size(), 0u);

  flood.floodRow(*step);
  flood.floodRow(*step);
  EXPECT_TRUE(flood.isFloodAllCell());
  EXPECT_EQ(field.getCell(1, 3)->getTilesLeadingToSelfByFall().size(), 1u);
  ASSERT_EQ(step->records().size(), 2u);
  const std::vector<CellData>& first = step->records()[0].lists->cellsData;
  ASSERT_EQ(first.size(), 2u);  // without the closed one
  EXPECT_EQ(first[0].x, 1);
  EXPECT_EQ(first[0].direction, Direction::DOWN);
  EXPECT_EQ(step->records()[1].lists->cellsData.size(), 4u);
}

}  // namespace
}  // namespace ravelo
