#include <gtest/gtest.h>

#include <cmath>

#include "base/Date.h"
#include "base/MathUtils.h"
#include "base/ObjectUtils.h"
#include "base/StringUtils.h"
#include "base/Text.h"
#include "base/TracerExtended.h"

namespace ravelo {
namespace {

TEST(Text, ChangesCaseInTheLanguagesOfTheGame) {
  const std::pair<const char*, const char*> rows[] = {
      {"abcxyz 09", "ABCXYZ 09"},
      {"привет, ёжик ґїєў", "ПРИВЕТ, ЁЖИК ҐЇЄЎ"},
      {"äöüéñçøåœ÷", "ÄÖÜÉÑÇØÅŒ÷"},
      {"ąęłńśźżčřšžůőűğşțÿ", "ĄĘŁŃŚŹŻČŘŠŽŮŐŰĞŞȚŸ"},
      {"ấợ", "ẤỢ"},
      {"άέήίόύώ αω", "ΆΈΉΊΌΎΏ ΑΩ"},
  };
  for (const auto& [lower, upper] : rows) {
    EXPECT_EQ(Text::toUpper(lower), upper);
    EXPECT_EQ(Text::toLower(upper), lower);
    EXPECT_EQ(Text::toUpper(upper), upper);
    EXPECT_TRUE(Text::equalsIgnoreCase(lower, upper));
  }
  EXPECT_EQ(Text::toUpper("straße"), "STRASSE");
  EXPECT_EQ(Text::capitalized("жёлтый Мяч"), "Жёлтый Мяч");
  EXPECT_EQ(StringUtils::ucwords("two  words"), "Two  Words");
}

TEST(Text, CountsABrokenSequenceAsOneCharacter) {
  EXPECT_EQ(Text::length("a\u00fcя😀"), 4u);
  EXPECT_EQ(Text::length("a\xe2\x82z"), 3u);
  EXPECT_EQ(Text::head("яблоко", 2), "яб");
  for (const char* broken : {"\xc0\xaf", "\xed\xa0\x80", "\xf4\x90\x80\x80", "a\xff", "\xe2\x82", "\x80"}) {
    EXPECT_FALSE(Text::isValid(broken));
    // At every place of the words in which long texts are looked at.
    for (std::string before = "яблоко é"; before.size() < 24; before += 'z') {
      EXPECT_TRUE(Text::isValid(before + "яблоко"));
      EXPECT_FALSE(Text::isValid(before + broken));
      EXPECT_FALSE(Text::isValid(before + broken + "яблоко"));
    }
    EXPECT_TRUE(Text::isValid(Text::repaired(broken)));
  }
  EXPECT_TRUE(Text::isValid("long enough for two words: \ufffd, 😀, я"));
  EXPECT_EQ(Text::repaired("a\xe2\x82z"), "a\ufffdz");
}

TEST(Text, WritesNumbers) {
  const std::pair<double, const char*> shortest[] = {
      {0.1, "0.1"},
      {-0.0, "0"},
      {1e5, "100000"},
      {1e20, "100000000000000000000"},
      {123456789012345680000.0, "123456789012345680000"},
      {1e21, "1e+21"},
      {-1.5e-7, "-1.5e-7"},
      {0.000001, "0.000001"},
      {1 / 3.0, "0.3333333333333333"},
      {9007199254740993.0, "9007199254740992"},
  };
  for (const auto& [number, text] : shortest) {
    EXPECT_EQ(Text::fromNumber(number), text);
    EXPECT_EQ(Text::toNumber(text), number);
  }
  const struct {
    double number;
    int decimals;
    const char* text;
  } fixed[] = {
      {0.125, 2, "0.13"}, {-0.125, 2, "-0.13"}, {1.005, 2, "1.00"},
      {2.5, 0, "3"},      {0.5, 0, "1"},        {-0.001, 2, "0.00"},
      {10, 2, "10.00"},   {2.25, 2, "2.25"},    {1e21, 0, "1000000000000000000000"},
  };
  for (const auto& row : fixed)
    EXPECT_EQ(Text::fixed(row.number, row.decimals), row.text);
  const std::pair<double, const char*> grouped[] = {
      {1234567, "1 234 567"}, {-1234.5, "-1 235"}, {999, "999"},
      {-999, "-999"},         {std::nan(""), "0"}, {0.4, "0"},
  };
  for (const auto& [number, text] : grouped)
    EXPECT_EQ(StringUtils::formatInt(number), text);
}

TEST(Text, ReadsNumbersStrictly) {
  const std::pair<const char*, double> rows[] = {
      {"", 0}, {" \n", 0}, {"+5.", 5}, {".5", 0.5}, {"1e400", HUGE_VAL}, {"-1e-400", 0}, {"0xff", 255},
  };
  for (const auto& [text, number] : rows)
    EXPECT_EQ(Text::toNumber(text), number) << text;
  for (const char* text : {"inf", "nan", "1 2", "--1", "+-1", "0x", "5px", ".", "-", "1e"})
    EXPECT_TRUE(std::isnan(Text::toNumber(text))) << text;
}

TEST(Text, EscapesForUrls) {
  const std::string text = "a&b=ü/ %#+~";
  EXPECT_EQ(Text::percentEncode(text), "a%26b%3D%C3%BC%2F%20%25%23%2B~");
  EXPECT_EQ(Text::percentDecode(Text::percentEncode(text)), text);
  EXPECT_EQ(Text::percentDecode("100%, %4"), "100%, %4");
}

TEST(StringUtils, SeparatesAndSubstitutes) {
  EXPECT_EQ(StringUtils::separate("1234567"), "1 234 567");
  EXPECT_EQ(StringUtils::separate("-123"), "- 123");
  EXPECT_EQ(StringUtils::separate("яблоко", ".", 0), "я.б.л.о.к.о");
  EXPECT_EQ(StringUtils::replaceAll("abc", "", "-"), "a-b-c");
  EXPECT_EQ(StringUtils::replaceAll("aaa", "aa", "b"), "ba");
  EXPECT_EQ(StringUtils::substitute("{0} and {1}, {0} {2}", 5, "x"), "5 and x, 5 {2}");
  EXPECT_EQ(StringUtils::substitute("{0}{1}", Value::list({"{1}", 2})), "22");
  EXPECT_EQ(StringUtils::trim(" \t\u00a0x\u00a0\n"), "\u00a0x\u00a0");
  EXPECT_EQ(StringUtils::formatPrice(10), "10");
  EXPECT_EQ(StringUtils::formatPrice(10.5), "10.50");
  EXPECT_EQ(StringUtils::parsePrice("1 299,00\u00a0€"), std::pair(std::string("1299,00"), std::string("€")));
}

TEST(StringUtils, WritesDurations) {
  const std::pair<int, const char*> rows[] = {
      {-1, ""}, {0, "00:00"}, {65, "01:05"}, {3725, "1:02:05"}, {360000, "100:00:00"}};
  for (const auto& [seconds, text] : rows)
    EXPECT_EQ(StringUtils::getTextTime(seconds), text);
  EXPECT_EQ(StringUtils::getTimeString(90061), "01:01:01");
  EXPECT_EQ(StringUtils::getTimeString(90061, "*D* d *HH*"), "1 d 01");
  EXPECT_EQ(StringUtils::getTimeString(0), "");
}

TEST(Date, KnowsTheCalendar) {
  const struct {
    double moment;
    const char* text;
  } rows[] = {
      {0, "1970-01-01 00:00:00 Thu"},
      {951782400000, "2000-02-29 00:00:00 Tue"},
      {1735689599999, "2024-12-31 23:59:59 Tue"},
      {-1, "1969-12-31 23:59:59 Wed"},
      {-2203977600000, "1900-02-28 00:00:00 Wed"},
  };
  for (const auto& row : rows) {
    EXPECT_EQ(Date::format(row.moment, "yyyy-MM-dd HH:mm:ss EEE", true), row.text);
    EXPECT_EQ(Date::fromUtc(Date::utcParts(row.moment)), row.moment);
    EXPECT_EQ(Date::fromLocal(Date::localParts(row.moment)), row.moment);
  }
  EXPECT_EQ(Date::fromUtc({.year = 2023, .month = 14, .day = 30}),
            Date::fromUtc({.year = 2024, .month = 3, .day = 1}));
  EXPECT_EQ(Date::format(1e12, "d MMMM yy, h 'o''clock' a ''", true), "9 September 01, 1 o'clock AM '");
}

TEST(Date, FollowsTheClocksOfItsZone) {
  const char* const old = getenv("TZ");
  const std::string kept = old ? old : "";
  setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
  tzset();
  const double summer = Date::fromUtc({.year = 2024, .month = 7, .day = 1, .hours = 22, .minutes = 30});
  EXPECT_EQ(Date::zoneOffsetMinutes(summer), -120);
  EXPECT_EQ(Date::format(summer, "dd HH:mm"), "02 00:30");
  EXPECT_EQ(Date::startOfLocalDay(summer), summer - 30 * 60000);
  // The day on which the clocks change.
  const double noon = Date::fromLocal({.year = 2024, .month = 3, .day = 31, .hours = 12});
  EXPECT_EQ(noon - Date::startOfLocalDay(noon), 11 * 3600000);
  old ? setenv("TZ", kept.c_str(), 1) : unsetenv("TZ");
  tzset();
}

TEST(MathUtils, DrawsItsEndsHalfAsOften) {
  int counts[3] = {};
  for (int draw = 0; draw < 40000; ++draw)
    ++counts[MathUtils::rand(0, 2)];
  EXPECT_NEAR(counts[0], 10000, 600);
  EXPECT_NEAR(counts[1], 20000, 600);
  EXPECT_EQ(MathUtils::rand(3, 3), 3);
  EXPECT_EQ(MathUtils::integerCeil(2.001), 2);
  EXPECT_EQ(MathUtils::integerCeil(2.02), 3);
  EXPECT_EQ(MathUtils::integerCeil(-1.5), -1);
}

TEST(MathUtils, CountsYearsUpToTheBirthday) {
  const Date::Parts today = Date::localParts(Date::now());
  const auto birthday = [&](int days) {
    Date::Parts parts = today;
    parts.year -= 20;
    parts.day += days;
    return Date::format(Date::fromLocal(parts), "yyyy-MM-dd");
  };
  EXPECT_EQ(MathUtils::getFullYearsOld(birthday(0)), "20");
  EXPECT_EQ(MathUtils::getFullYearsOld(birthday(-40)), "20");
  EXPECT_EQ(MathUtils::getFullYearsOld(birthday(1)), "19");
  EXPECT_EQ(MathUtils::getFullYearsOld(""), "");
}

TEST(ObjectUtils, TurnsTablesIntoLists) {
  const Value table = Value::map({{"a", 1}, {"b", Value::map({{"c", nullptr}})}});
  EXPECT_EQ(ObjectUtils::toArray(table, true), Value::list({1, Value::list({Value::list()})}));
  EXPECT_EQ(ObjectUtils::toArray(Value::list({1, "x"})), Value::list({1, "x"}));
  EXPECT_EQ(ObjectUtils::toArray(table)["b"]["c"], Value::list());
  EXPECT_EQ(ObjectUtils::getKeys(table), Value::list({"a", "b"}));
  EXPECT_EQ(ObjectUtils::getLength(nullptr), 0u);
  EXPECT_TRUE(ObjectUtils::getFirst(Value::map()).isNull());
  const auto hidesTexts = [](const Value& value) { return value.isText() ? Value("?") : Value(); };
  EXPECT_EQ(ObjectUtils::cloneObject(Value::list({1, "x"}), hidesTexts), Value::list({1, "?"}));
}

TEST(TracerExtended, ShowsAnyValue) {
  const auto body = [](const Value& value) {
    const std::string text = TracerExtended::obj(value);
    const std::size_t from = text.find("is: \n") + 4;
    return text.substr(from, text.rfind("\n---EOTE---") - from);
  };
  EXPECT_EQ(TracerExtended::obj(nullptr),
            "\n---BOTE---\nObject type is: [null]\nObject content is: \nnull\n---EOTE---\n");
  EXPECT_EQ(body(Value::map({{"a", 1}, {"b", Value::list({2, 3})}})),
            "\n{\n\ta: 1,\n\tb: [\n\t\t/*0*/2,\n\t\t/*1*/3\n\t]\n}");
  EXPECT_EQ(body(Value::list({Value::list(), nullptr, "a\"b"})),
            "\n[\n\t/*0*/[\n\t],\n\t1: null,\n\t/*2*/\"a\\\"b\"\n]");
  EXPECT_EQ(body(Value::map({{"authKey", "secret"}, {"AK", 5}})), "\n{\n\tauthKey: \"\",\n\tAK: \"\"\n}");
  Value loop = Value::list();
  loop.push(loop);
  EXPECT_NE(body(loop).find("Recursion"), std::string::npos);
  loop.clear();
}

}  // namespace
}  // namespace ravelo
