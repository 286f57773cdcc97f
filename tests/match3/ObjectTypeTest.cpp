#include <gtest/gtest.h>

#include <set>

#include "match3/catalogue/ObjectType.h"

namespace ravelo {
namespace {

using enum ObjectType;

TEST(ObjectType, ReadsTheCodesOfTileMaps) {
  const std::pair<int, ObjectType> drops[] = {{20052, HORIZONTAL}, {20252, TIMED_HORIZONTAL},
                                              {20050, NONE},       {20206, NONE},
                                              {10001, NONE},       {30101, NONE}};
  for (const auto& [code, type] : drops)
    EXPECT_EQ(ItemType::getTypeByCode(code), type) << code;
  const std::pair<int, ObjectType> blockers[] = {
      {30408, COLLECTOR_8},    {30409, NONE},        {30100, NONE},
      {31100, ANTI_MOVE},      {33100, BLACK_STORM}, {35124, HIDDEN_TARGET_2x4},
      {35242, HIDDEN_FLY_4x2}, {35100, NONE},        {0, NONE}};
  for (const auto& [code, type] : blockers)
    EXPECT_EQ(BlockerType::getTypeByCode(code), type) << code;
}

TEST(ObjectType, KnowsNamesAndFamilies) {
  EXPECT_EQ(ItemType::getTypeByName("timed_vertical"), TIMED_VERTICAL);
  EXPECT_EQ(ItemType::getTypeByName("timed_color_bomb"), NONE);
  EXPECT_EQ(objectTypeByName("timed_color_bomb"), TIMED_COLOR_BOMB);
  EXPECT_EQ(BlockerType::getTypeByName("white_storm"), NONE);
  EXPECT_EQ(traits(CLOUD_4).rootType, CLOUD);
  EXPECT_EQ(traits(CLOUD_4).lives, 4);
  EXPECT_EQ(traits(HIDDEN_TARGET_3x6).score, 36000);
  std::set<std::string_view> names;
  for (std::size_t i = 1; i < OBJECT_TYPE_COUNT; ++i)
    EXPECT_TRUE(names.insert(OBJECT_TRAITS[i].name).second) << OBJECT_TRAITS[i].name << " twice";
}

}  // namespace
}  // namespace ravelo
