#include <gtest/gtest.h>

#include "match3/spawn/WeightedColorGenerator.h"

namespace ravelo {
namespace {

using enum ItemColor;
using Colors = std::vector<ItemColor>;
constexpr std::array<double, COLOR_ID_COUNT> EQUAL{1, 1, 1, 1, 1, 1, 1, 1, 1};

Colors draw(std::uint32_t seed, int numberOfColors, const std::array<double, COLOR_ID_COUNT>& weights) {
  SeededRand random(seed);
  WeightedColorGenerator generator(numberOfColors, weights, random);
  Colors drawn;
  for (int i = 0; i < 8; ++i)
    drawn.push_back(generator.getRandomColor());
  return drawn;
}

TEST(WeightedColorGenerator, DrawsTheRecordedColors) {
  EXPECT_EQ(draw(5489, 6, EQUAL), (Colors{CYAN, RED, YELLOW, YELLOW, RED, YELLOW, ORANGE, PURPLE}));
  EXPECT_EQ(draw(1, 6, EQUAL), (Colors{YELLOW, YELLOW, YELLOW, CYAN, YELLOW, YELLOW, PURPLE, CYAN}));
  auto weights = EQUAL;
  weights[idOf(CYAN)] = 0;
  weights[idOf(GREEN)] = 3;
  EXPECT_EQ(draw(5489, 4, weights), (Colors{YELLOW, GREEN, ORANGE, ORANGE, GREEN, ORANGE, GREEN, GREEN}));
}

TEST(WeightedColorGenerator, SurvivesWeightsThatLeaveNothing) {
  const std::array<double, COLOR_ID_COUNT> nothing{0, 0, 0, 0, 0, 0, 0, 5, 5};  // only inactive ones weigh
  EXPECT_EQ(draw(5489, 6, nothing), draw(5489, 6, EQUAL));
}

TEST(WeightedColorGenerator, TakesColorsInAndOut) {
  SeededRand random(5489);
  WeightedColorGenerator generator(3, EQUAL, random);
  generator.removeColor(CYAN);
  EXPECT_EQ(generator.getColors(), (Colors{ORANGE, YELLOW}));
  generator.addColor(BLACK);
  generator.addColor(BLACK);
  EXPECT_EQ(generator.getColors(), (Colors{ORANGE, YELLOW, BLACK}));
  EXPECT_EQ(generator.removeOneColor(), BLACK);
  EXPECT_EQ(generator.addOneColor(), BLACK);
  EXPECT_EQ(generator.getRandomColor(), ORANGE);
  EXPECT_EQ(generator.getRandomColor(), BLACK);
  generator.setNumberOfColors(0);  // one stays
  EXPECT_EQ(generator.getRandomColor(), ORANGE);
}

TEST(WeightedColorGenerator, FavoursTwoColors) {
  const auto favour = [](int numberOfColors, Colors preferred) {
    SeededRand random(5489);
    return WeightedColorGenerator(numberOfColors, EQUAL, random).setDominantColors(preferred);
  };
  EXPECT_EQ(favour(6, {}), (Colors{CYAN, GREEN}));
  EXPECT_EQ(favour(6, {RED, GREEN}), (Colors{GREEN, RED}));
  EXPECT_EQ(favour(1, {}), (Colors{CYAN}));  // and it ends
}

}  // namespace
}  // namespace ravelo
