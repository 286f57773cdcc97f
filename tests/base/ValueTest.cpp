#include <gtest/gtest.h>

#include <cmath>

#include "base/Value.h"

namespace ravelo {
namespace {

TEST(Value, ConvertsAsServersExpect) {
  const double nan = std::numeric_limits<double>::quiet_NaN();
  const struct {
    Value value;
    std::string text;
    double number;
    std::int32_t integer;
    bool flag;
    bool success;
  } rows[] = {
      {{}, "", 0, 0, false, false},
      {nullptr, "", 0, 0, false, false},
      {true, "true", 1, 1, true, true},
      {false, "false", 0, 0, false, false},
      {"", "", 0, 0, false, false},
      {"0", "0", 0, 0, true, false},
      {"false", "false", nan, 0, true, false},
      {"12abc", "12abc", nan, 0, true, true},
      {" 2.5 ", " 2.5 ", 2.5, 2, true, true},
      {"0x1F", "0x1F", 31, 31, true, true},
      {-7.9, "-7.9", -7.9, -7, true, true},
      {nan, "NaN", nan, 0, false, false},
      {2147483648.0, "2147483648", 2147483648.0, std::numeric_limits<std::int32_t>::min(), true, true},
      {4294967298.0, "4294967298", 4294967298.0, 2, true, true},
      {Value::list({3, Value::list({4, nullptr}), "x"}), "3,4,,x", nan, 0, true, true},
      {Value::list({Value::list({7})}), "7", 7, 7, true, true},
      {Value::list({Value::list({7, 8})}), "7,8", nan, 0, true, true},
      {Value::map({{"a", 1}}), "[object Object]", nan, 0, true, true},
  };
  for (const auto& row : rows) {
    SCOPED_TRACE(row.text);
    EXPECT_EQ(row.value.toText(), row.text);
    if (std::isnan(row.number))
      EXPECT_TRUE(std::isnan(row.value.toNumber()));
    else
      EXPECT_EQ(row.value.toNumber(), row.number);
    EXPECT_EQ(row.value.toInt(), row.integer);
    EXPECT_EQ(row.value.toFlag(), row.flag);
    EXPECT_EQ(row.value.isSuccess(), row.success);
  }
}

TEST(Value, TakesNumbersFromTheFrontOfTexts) {
  EXPECT_EQ(Value(" 12.5e1abc").leadingNumber(), 125);
  EXPECT_EQ(Value("-Infinity!").leadingNumber(), -std::numeric_limits<double>::infinity());
  EXPECT_EQ(Value(Value::list({3, 4})).leadingNumber(), 3);
  EXPECT_TRUE(std::isnan(Value(true).leadingNumber()));
  EXPECT_TRUE(std::isnan(Value("info").leadingNumber()));
  EXPECT_EQ(Value(" -42px").leadingInt(), -42);
  EXPECT_EQ(Value("px42").leadingInt(), 0);
}

TEST(Value, EqualsLoosely) {
  EXPECT_TRUE(Value(1).looselyEquals("1"));
  EXPECT_TRUE(Value("1").looselyEquals(true));
  EXPECT_TRUE(Value().looselyEquals(nullptr));
  EXPECT_FALSE(Value(0).looselyEquals(nullptr));
  EXPECT_FALSE(Value("01").looselyEquals("1"));
  EXPECT_FALSE(Value("NaN").looselyEquals(std::nan("")));
  EXPECT_FALSE(Value(std::nan("")).looselyEquals(std::nan("")));
  const Value list = Value::list();
  EXPECT_TRUE(list.looselyEquals(list));
  EXPECT_FALSE(list.looselyEquals(Value::list()));
}

TEST(Value, SharesListsAndMaps) {
  Value account = Value::map({{"Life", 5}});
  Value other = account;
  other.set("gid", "guest");
  EXPECT_EQ(account["gid"], "guest");
  Value copy = account.clone();
  copy.set("Life", 0);
  EXPECT_EQ(account["Life"], 5);
  EXPECT_TRUE(account.isSame(other));
  EXPECT_FALSE(account.isSame(copy));
}

TEST(Value, AnEmptyListTakesKeysForEverybodyWhoSharesIt) {
  Value levels = Value::list();
  const Value account = Value::map({{"UserLevels", levels}});
  EXPECT_TRUE(account["UserLevels"]["12"].isMissing());
  levels.set("12", 3);
  EXPECT_TRUE(account["UserLevels"].isMap());
  EXPECT_EQ(account["UserLevels"][12], 3);
  EXPECT_EQ(account["UserLevels"]["12"], 3);
}

TEST(Value, ReadsItemsOfListsByTheirNumberAsText) {
  Value list = Value::list({"a", "b"});
  EXPECT_EQ(list["1"], "b");
  EXPECT_TRUE(list["01"].isMissing());
  EXPECT_TRUE(list.contains("0"));
  list.set("2", "c");
  list.set("name", "x");
  EXPECT_EQ(list.size(), 3u);
  EXPECT_EQ(list["name"], "x");
  list.set(5, "f");
  EXPECT_TRUE(list[4].isNull());
  EXPECT_TRUE(list[6].isMissing());
  EXPECT_TRUE(list[-1].isMissing());
  EXPECT_EQ(list.removeAt(1), "b");
  EXPECT_EQ(list[1], "c");
}

TEST(Value, LargeMapsKeepTheirOrderThroughChanges) {
  Value map = Value::map();
  for (int number = 0; number < 3000; ++number)
    map.set("key" + std::to_string(number), number);
  for (int number = 0; number < 3000; number += 3)
    EXPECT_TRUE(map.erase("key" + std::to_string(number)));
  EXPECT_FALSE(map.erase("key0"));
  map.set("key0", "again");
  map.set("key4", "changed");
  ASSERT_EQ(map.size(), 2001u);
  EXPECT_EQ(map.entries().front().key, "key1");
  EXPECT_EQ(map.entries()[2].value, "changed");
  EXPECT_EQ(map.entries().back().key, "key0");
  int last = 0;
  for (const auto& [key, value] : map.entries().first(2000)) {
    ASSERT_TRUE(map[key] == value);
    const int number = std::stoi(key.substr(3));
    ASSERT_GT(number, last);
    last = number;
  }
  EXPECT_EQ(map, map.clone());
}

TEST(Value, CarriesObjectsOfTheGame) {
  const auto object = std::make_shared<std::string>("dialog");
  const Value value = Value::native(object);
  EXPECT_EQ(value.native<std::string>(), object);
  EXPECT_EQ(value.native<int>(), nullptr);
  EXPECT_TRUE(Value::native(std::shared_ptr<int>()).isNull());
}

TEST(Value, SurvivesBeingReplacedByItsOwnPart) {
  Value value = Value::map({{"inner", Value::list({1, 2})}});
  value = value["inner"];
  EXPECT_EQ(value, Value::list({1, 2}));
}

}  // namespace
}  // namespace ravelo
