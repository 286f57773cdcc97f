#include <gtest/gtest.h>

#include <stdexcept>

#include "match3/random/SeededRand.h"

namespace ravelo {
namespace {

// Recorded sequences: a level stored anywhere by its seed depends on each of these numbers.
TEST(SeededRand, GivesTheSameSequenceForever) {
  struct Row {
    std::uint32_t seed;
    std::vector<std::uint32_t> first, around624;
  };
  const Row rows[] = {
      {5489,
       {20535309, 1520861868, 631198231, 444395087, 1640316902},
       {1066823646, 2005977822, 1732125241, 957211767}},
      {1,
       {489357642, 375491386, 518208628, 257661990, 518204694},
       {392124031, 1844555016, 743874852, 1991595911}},
      {0, {514703425, 950964166, 1552807804}, {}},
      {4294967295u, {1118447807, 950964166, 1552807804}, {}},
      {12345, {1097478242, 1640295853, 346648347, 44331630, 1878159310}, {}},
  };
  for (const Row& row : rows) {
    SeededRand random(row.seed);
    std::size_t drawn = 0;
    for (; drawn < row.first.size(); ++drawn)
      EXPECT_EQ(random.int32(), row.first[drawn]) << row.seed;
    for (; drawn < 623; ++drawn)
      random.int32();
    for (const std::uint32_t expected : row.around624)
      EXPECT_EQ(random.int32(), expected) << row.seed;
  }
}

TEST(SeededRand, TurnsOutputsIntoFractionsAndIndexes) {
  SeededRand fractions(5489);
  EXPECT_EQ(fractions.nextFloat(), 0.00956249842865509);
  EXPECT_EQ(fractions.nextFloat(), 0.7082064955999173);
  EXPECT_EQ(SeededRand(5489).nextDouble(), 0.22399979829788208);
  SeededRand indexes(5489);
  for (const std::uint32_t expected : {4u, 1u, 6u, 3u, 0u})
    EXPECT_EQ(indexes.nextInt(7), expected);
  SeededRand range(5489);
  range.setRange(5, 14);
  EXPECT_THROW(range.setRange(5, 5), std::invalid_argument);
  for (const std::uint32_t expected : {5u, 12u, 7u})
    EXPECT_EQ(range.ranged(), expected);
}

TEST(VectorUtils, ShuffleDrawsOncePerEntry) {
  std::vector<int> order{0, 1, 2};
  SeededRand random(5489);
  VectorUtils::shuffle(order, random);
  EXPECT_EQ(order, (std::vector<int>{1, 2, 0}));
  VectorUtils::shuffle(order, random);
  EXPECT_EQ(order, (std::vector<int>{2, 1, 0}));

  std::vector<int> none, one{7};
  SeededRand other(5489), reference(5489);
  VectorUtils::shuffle(none, other);
  EXPECT_FALSE(VectorUtils::randomPop(none, other));
  VectorUtils::shuffle(one, other);
  reference.int32();
  EXPECT_EQ(other.int32(), reference.int32());
}

}  // namespace
}  // namespace ravelo
