#include <gtest/gtest.h>

#include "match3/actions/ActionData.h"
#include "match3/board/FieldModel.h"
#include "match3/level/Portal.h"
#include "match3/turn/GameCommunicator.h"

namespace ravelo {
namespace {

using enum ObjectType;
using ItemColor::BLACK;
using ItemColor::BLUE;
using ItemColor::GREEN;
using ItemColor::RED;

WindowMask dropsOf(const FieldModel& field, ItemColor color) {
  return field.colorMasks()[static_cast<std::size_t>(color)];
}

struct Counter final : GameListener {
  int items = 0, blockers = 0;
  void onItemRemoved(ItemModel&, ActionStep&) override { ++items; }
  void onBlockerRemoved(BlockerModel&, ActionStep&) override { ++blockers; }
};

struct FieldModelTest : testing::Test {
  static constexpr int SIZE = 9;
  ModelFactory models;
  GameCommunicator communicator;
  Counter removed;
  ActionStepPool pool;
  StepRef step = pool.makeStep();
  FieldModel field{SIZE, SIZE, models, communicator};

  void SetUp() override {
    communicator.addListener(removed);
    field.activeBoardArea.setTarget({4, 4});
    field.connectCells();
  }
  CellModel& at(int x, int y) { return *field.getCell(x, y); }
  ItemModel& drop(int x, int y, ItemColor color, ObjectType type = DEFAULT) {
    ItemModel& item = models.createItem(type, color);
    field.setItemToCell(at(x, y), item);
    return item;
  }
  BlockerModel& blocker(int x, int y, ObjectType type) {
    BlockerModel& made = models.createBlocker(type);
    field.setBlockerToCell(x, y, made);
    return made;
  }
};

TEST_F(FieldModelTest, StacksObjectsByLayer) {
  BlockerModel& ice = blocker(2, 2, ICE_2);
  BlockerModel& lock = blocker(2, 2, ANTI_MOVE);
  ItemModel& item = drop(2, 2, RED);
  ASSERT_EQ(at(2, 2).stackSize(), 3);
  EXPECT_EQ(at(2, 2).stackAt(0), &lock);
  EXPECT_EQ(at(2, 2).stackAt(1), &item);
  EXPECT_EQ(at(2, 2).stackAt(2), &ice);
  EXPECT_TRUE(at(2, 2).antimove);
  EXPECT_FALSE(at(2, 2).isItemOnTop());
  drop(3, 2, RED);
  EXPECT_FALSE(field.canSwap({2, 2}, {3, 2}));
  field.removeBlocker(lock);
  EXPECT_TRUE(field.canSwap({2, 2}, {3, 2}));
}

TEST_F(FieldModelTest, SeesTheLastRowsOfTheHighestBoard) {
  constexpr int HEIGHT = CellSet::MAX_CELLS / SIZE;
  FieldModel tower(SIZE, HEIGHT, models, communicator);
  tower.setItemToCell(*tower.getCell(8, HEIGHT - 1), models.createItem(DEFAULT, RED));
  tower.activeBoardArea.setTarget({4, HEIGHT - 3});
  EXPECT_TRUE(dropsOf(tower, RED) == maskOf(8, 6));
}

TEST_F(FieldModelTest, KnowsWhatCanBeMatched) {
  drop(0, 0, RED);
  drop(8, 8, RED);
  drop(1, 0, RED, TIMED_BOMB);
  drop(2, 0, RED);
  blocker(2, 0, CLOUD_1);
  drop(3, 0, RED);
  blocker(3, 0, ANTI_MOVE);
  drop(4, 0, RED).inMove = false;
  field.moveDrop(at(4, 0), at(4, 1));
  EXPECT_TRUE(dropsOf(field, RED) == (maskOf(0, 0) | maskOf(8, 8) | maskOf(3, 0)));
  field.resetMove([](ItemModel& landed) { EXPECT_EQ(landed.y, 1); });
  EXPECT_TRUE(hasBit(dropsOf(field, RED), windowBit(4, 1)));
  EXPECT_EQ(field.getDominantColor(), RED);
  EXPECT_EQ(field.getDominantColor(RED), BLACK);
  EXPECT_EQ(field.getDominantColor(BLACK), RED);
}

TEST_F(FieldModelTest, TakesALargeBlockerOffAllItsCellsOnce) {
  BlockerModel& collector = blocker(4, 2, COLLECTOR_3);
  EXPECT_EQ(at(5, 3).getBlockerOnTop(), &collector);
  field.takeDamage(collector, *step);
  EXPECT_EQ(collector.type, COLLECTOR_2);
  EXPECT_EQ(field.getActiveBlockersOfType(COLLECTOR_2).size(), 4u);
  field.takeDoubleDamage(collector, *step);
  EXPECT_TRUE(at(4, 2).blockers.empty() && at(5, 2).blockers.empty() && at(4, 3).blockers.empty() &&
              at(5, 3).blockers.empty());
  EXPECT_EQ(removed.blockers, 1);
  EXPECT_TRUE(at(5, 3).inMove);

  BlockerModel& ice = blocker(0, 0, ICE_2);
  field.takeDoubleDamage(ice, *step);
  EXPECT_EQ(ice.type, ICE_1);
}

TEST_F(FieldModelTest, LeavesAChargedBombWhereABombWas) {
  ItemModel& bomb = drop(3, 3, GREEN, BOMB);
  field.takeDamage(bomb, *step);
  EXPECT_EQ(at(3, 3).item->type, CHARGED_BOMB);
  EXPECT_EQ(at(3, 3).item->color, GREEN);
  EXPECT_EQ(removed.items, 0);
  field.takeDamage(*at(3, 3).item, *step);
  EXPECT_EQ(at(3, 3).item, nullptr);
  EXPECT_EQ(removed.items, 1);
}

TEST_F(FieldModelTest, FindsWhereDropsComeFrom) {
  const FeederList& slides = at(4, 4).getTilesLeadingToSelfBySlide();
  ASSERT_EQ(at(4, 4).getTilesLeadingToSelfByFall().size(), 1u);
  EXPECT_EQ(at(4, 4).getTilesLeadingToSelfByFall()[0], &at(4, 3));
  ASSERT_EQ(slides.size(), 2u);
  EXPECT_EQ(slides[0], &at(5, 3));
  EXPECT_EQ(slides[1], &at(3, 3));

  // A pipe from the bottom of one column to the top of another.
  const Portal in{"1", {2, 8}, {0, -1}, FieldCoord{6, 0}}, out{"2", {6, 0}, {0, 1}, FieldCoord{2, 8}};
  field.setupPortal(at(2, 8), in);
  field.setupPortal(at(6, 0), out);
  field.directTo(at(2, 8), Direction::DOWN);
  field.directTo(at(6, 0), Direction::DOWN);
  field.connectCells();
  EXPECT_EQ(at(2, 8).getTileInFront(), &at(6, 0));
  EXPECT_TRUE(at(2, 8).portalIn());
  EXPECT_EQ(at(6, 0).getTilesLeadingToSelfByFall()[0], &at(2, 8));
}

TEST_F(FieldModelTest, TurnsGravityUnderMist) {
  // Drops float up in the mist. Where they meet those that fall, neither side feeds the other.
  for (int y = 5; y < SIZE; ++y)
    field.setFlooded(at(4, y), true);
  field.connectCells();
  EXPECT_EQ(at(4, 5).direction, Direction::UP);
  EXPECT_EQ(at(4, 5).getTileInFront(), &at(4, 4));
  ASSERT_EQ(at(4, 5).getTilesLeadingToSelfByFall().size(), 1u);
  EXPECT_EQ(at(4, 5).getTilesLeadingToSelfByFall()[0], &at(4, 6));
  ASSERT_EQ(at(4, 4).getTilesLeadingToSelfByFall().size(), 1u);
  EXPECT_EQ(at(4, 4).getTilesLeadingToSelfByFall()[0], &at(4, 3));

  // At a bend it points back the way the drops came.
  field.directTo(at(1, 1), Direction::RIGHT);
  field.directTo(at(2, 0), Direction::UP);
  field.connectCells();
  field.setFlooded(at(2, 1), true);
  EXPECT_EQ(at(2, 1).direction, Direction::LEFT);
}

TEST(ActiveFieldModel, GetsSmallerAtTheEdges) {
  ModelFactory models;
  GameCommunicator communicator;
  FieldModel field(12, 20, models, communicator);
  field.activeBoardArea.setTarget({2, 2});
  EXPECT_EQ(field.activeBoardArea.bottomRight, (FieldCoord{6, 6}));
  EXPECT_EQ(field.activeBoardArea.center(), (FieldCoord{4, 4}));
  field.activeBoardArea.setTarget({10, 18});
  ItemModel& item = models.createItem(DEFAULT, BLUE);
  field.setItemToCell(*field.getCell(11, 19), item);
  EXPECT_TRUE(dropsOf(field, BLUE) == maskOf(5, 5));
  EXPECT_EQ(field.fromWindow(windowBit(5, 5)), (FieldCoord{11, 19}));
  EXPECT_EQ(field.getCellsCoordByRadius(8, 16, 1).size(), 8u);
}

}  // namespace
}  // namespace ravelo
