#include <gtest/gtest.h>

#include <cmath>

#include "base/Json.h"

namespace ravelo {
namespace {

TEST(Json, ReadsAndWritesTheSameText) {
  for (const std::string text : {
           "[]",
           R"({"b":1,"a":[true,false,null,{}],"":{"x":[[],[1,[2]]]}})",
           R"("\"\\\b\f\n\r\t\u0001/ü€😀")",
           "[0,-1,0.1,1e+21,1.5e-7,0.000001,123456789012,-9007199254740991,1.7976931348623157e+308]",
       }) {
    Json::Error error;
    const Value value = Json::parse(text, &error);
    EXPECT_EQ(Json::write(value), text) << error.toText();
    EXPECT_EQ(Json::parse(Json::writePretty(value)), value);
  }
}

TEST(Json, UnderstandsWhatOthersWrite) {
  const struct {
    std::string text;
    Value value;
  } rows[] = {
      {" [ 1 , 2.50 ,3E2, 5e-1 ]\n", Value::list({1, 2.5, 300, 0.5})},
      {R"("\u0041\u00e9\ud83d\ude00\/")", "Aé😀/"},
      {R"("\ud83d x \ude00")", "\ufffd x \ufffd"},
      {R"({"a":1,"b":2,"a":3})", Value::map({{"a", 3}, {"b", 2}})},
      {R"({"k\u0065y":1})", Value::map({{"key", 1}})},
      {"\"name cut in the midd\xd0\"", "name cut in the midd\ufffd"},
      {"-0", -0.0},
      {"1e-400", 0},
      {"123456789012345678901234567890", 123456789012345678901234567890.0},
      {"0.30000000000000004", 0.30000000000000004},
      {"9007199254740993", 9007199254740992.0},
  };
  for (const auto& row : rows)
    EXPECT_EQ(Json::parse(row.text), row.value) << row.text;
}

TEST(Json, TellsWhereATextIsWrong) {
  const struct {
    std::string text;
    std::size_t position;
  } rows[] = {
      {"", 0},
      {"[1,]", 3},
      {"{\"a\" 1}", 5},
      {"{a:1}", 1},
      {"[1 2]", 3},
      {"01", 2},
      {"1.", 2},
      {"-", 1},
      {"+1", 0},
      {"tru", 0},
      {"\"a\nb\"", 2},
      {"\"a", 2},
      {"\"\\x\"", 2},
      {"[1]x", 3},
      {"{\"a\":1,}", 7},
      {"[1e999]", 6},
      {"\"\\u12g4\"", 2},
      {"[1", 2},
      {"\xef\xbb\xbf[]", 0},
      {"\"\\", 2},
      {"{\"a\":", 5},
  };
  for (const auto& row : rows) {
    Json::Error error;
    EXPECT_TRUE(Json::parse(row.text, &error).isMissing()) << row.text;
    EXPECT_FALSE(error.message.empty()) << row.text;
    EXPECT_EQ(error.position, row.position) << row.text << ": " << error.message;
  }
  Json::Error error;
  Json::parse("{\n \"a\": 1,\n \"b\": x\n}", &error);
  EXPECT_TRUE(error.toText().starts_with("line 3: ")) << error.toText();
  EXPECT_TRUE(Json::parse(std::string(100000, '[')).isMissing());
  EXPECT_TRUE(Json::parse("[[1]]", nullptr, {.depth = 1}).isMissing());
  EXPECT_TRUE(Json::parse("[1,2]", nullptr, {.size = 4}).isMissing());
}

TEST(Json, WritesWhatJsonCannotSay) {
  const Value value = Value::map({{"missing", {}},
                                  {"number", std::nan("")},
                                  {"bytes", Value::bytes("\x01\xff")},
                                  {"date", Value::date(1e12)},
                                  {"text", "\xff"}});
  EXPECT_EQ(Json::write(value),
            R"({"number":null,"bytes":"Af8=","date":"2001-09-09T01:46:40.000Z","text":"�"})");
}

TEST(Json, EndsWhereAListHoldsItself) {
  Value list = Value::list({1});
  list.push(list);
  EXPECT_EQ(Json::write(list), "[1,null]");
  EXPECT_EQ(Json::writePretty(list), "[1,null]");
  EXPECT_EQ(list, list.clone());
  list.removeAt(1);

  // Each level holds the next one twice: a few lists, but more text than the world has room for.
  Value bomb = Value::list({1});
  for (int level = 0; level < 100; ++level)
    bomb = Value::list({bomb, bomb});
  EXPECT_EQ(Json::write(bomb, {.size = 100000}), "");
  EXPECT_EQ(bomb, bomb.clone());
}

TEST(Json, WritesForPeople) {
  const Value value = Json::parse(R"({"name":"Level 1","rows":[[1,2],[3]],"long":[")" + std::string(60, 'a') +
                                  "\",\"" + std::string(60, 'b') + R"("]})");
  EXPECT_EQ(Json::writePretty(value),
            "{\n  \"name\": \"Level 1\",\n  \"rows\": [[1,2],[3]],\n  \"long\": [\n    \"" +
                std::string(60, 'a') + "\",\n    \"" + std::string(60, 'b') + "\"\n  ]\n}");
}

}  // namespace
}  // namespace ravelo
