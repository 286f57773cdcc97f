#include "engine/TestRun.h"
#include "engine/level/LocationList.h"

namespace ravelo {

namespace {

Value location(int id, int world, int from, int to, const Value& lock) {
  return Value::map(
      {{"id", id}, {"idWorlds", world}, {"level_from", from}, {"level_to", to}, {"lock", lock}});
}

TEST(LocationListTest, KnowsWhereLevelsLieAndWhereTheRoadEnds) {
  LocationList map;
  EXPECT_EQ(map.lockAtLevel(), LocationList::NO_LIMIT);
  EXPECT_EQ(map.getWorld(1), 0);

  map.initList(
      Value::list({location(1, 1, 1, 15, 0), location(2, 1, 16, 30, false), location(3, 2, 31, 45, 1)}));
  EXPECT_EQ(map.maxLevel(), 45);
  EXPECT_EQ(map.lockAtLevel(), 45);
  EXPECT_EQ(map.getWorld(31), 2);
  EXPECT_EQ(map.getLocation(46), 0);
  EXPECT_EQ(map.firstWorldLevel(2), 31);
  EXPECT_EQ(map.lastWorldLevel(1), 30);
  EXPECT_EQ(map.levelsInWorld(1), 30);
  EXPECT_EQ(map.getLevelRoadPoint(33), 3);
  EXPECT_EQ(map.getWorldByLoc(9), -1);
  EXPECT_EQ(map.firstWorldLevel(9), LocationList::NO_LIMIT);
  EXPECT_EQ(map.levelsInWorld(9), 0);
  EXPECT_TRUE(map.validatePlayLevel(45));
  EXPECT_FALSE(map.validatePlayLevel(46));
  EXPECT_TRUE(map.isLevelsInDifferentWorlds(30, 31));

  map.initList(
      Value::list({location(1, 1, 1, 15, 0), location(2, 1, 16, 30, true), location(3, 2, 31, 45, 0)}));
  EXPECT_EQ(map.lockAtLevel(), 30);
}

TEST(LocationListTest, ABrokenTableLocksNothing) {
  LocationList map;
  const Value nowhere = Value::map({{"id", 2}, {"lock", true}});
  for (const Value& table : {Value("locations"), Value::list({"x", 5, Value::map()}), Value(nullptr),
                             Value::list({nowhere}), Value::list({location(1, 1, 1, 15, false), nowhere})}) {
    map.initList(table);
    EXPECT_TRUE(map.validatePlayLevel(1));
  }
}

}  // namespace

}  // namespace ravelo
