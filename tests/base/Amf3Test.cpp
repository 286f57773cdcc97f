#include <gtest/gtest.h>

#include "base/Amf3.h"
#include "base/Base64.h"
#include "base/Json.h"
#include "base/Lzma.h"

namespace ravelo {
namespace {

std::string bytes(std::initializer_list<int> values) {
  std::string made;
  for (int value : values)
    made += static_cast<char>(value);
  return made;
}

TEST(Amf3, ReadsEachKindOfValue) {
  const Value typed = Value::map({{"x", 5}, {"y", 1}, {"__className", "P"}});
  const struct {
    std::string bytes;
    Value value;
  } rows[] = {
      {bytes({0}), {}},
      {bytes({1}), nullptr},
      {bytes({2}), false},
      {bytes({3}), true},
      {bytes({4, 0x7f}), 127},
      {bytes({4, 0x81, 0}), 128},
      {bytes({4, 0xff, 0xff, 0xff, 0xff}), -1},
      {bytes({4, 0xc0, 0x80, 0x80, 0}), -268435456},
      {bytes({5, 0x3f, 0xf8, 0, 0, 0, 0, 0, 0}), 1.5},
      {bytes({6, 5, 'h', 'i'}), "hi"},
      {bytes({7, 9, '<', 'a', '/', '>'}), "<a/>"},
      {bytes({8, 1, 0x40, 0x59, 0, 0, 0, 0, 0, 0}), Value::date(100)},
      {bytes({12, 5, 0, 255}), Value::bytes(std::string_view("\0\xff", 2))},
      // An empty text between two others does not shift their numbers.
      {bytes({9, 9, 1, 6, 3, 'a', 6, 1, 6, 3, 'b', 6, 2}), Value::list({"a", "", "b", "b"})},
      // A date that refers to the list around it is none.
      {bytes({9, 3, 1, 8, 0}), Value::list({nullptr})},
      // Fixed members of a class, then free ones; the second object refers to the class.
      {bytes({9, 5, 1, 10, 0x1b, 3, 'P', 3, 'x', 4, 5, 3, 'y', 4, 1, 1, 10, 1, 4, 5, 4, 4, 1, 1}),
       Value::list({typed, typed})},
      // A class that writes itself in its own way: nobody knows where it ends.
      {bytes({10, 7, 3, 'E'}), Value::map({{"__className", "E"}})},
  };
  for (const auto& row : rows) {
    const Amf3::Result result = Amf3::read(row.bytes + "x");
    EXPECT_TRUE(result) << result.error;
    EXPECT_EQ(result.value, row.value) << Json::write(result.value);
    EXPECT_EQ(result.consumed, row.bytes.size());
  }
}

TEST(Amf3, ReadsNamedAndDensePartsOfOneList) {
  const Value list = Amf3::read(bytes({9, 5, 3, 'n', 9, 0, 1, 4, 7, 4, 8})).value;
  EXPECT_EQ(list.size(), 2u);
  EXPECT_EQ(list[1], 8);
  EXPECT_TRUE(list["n"].isSame(list));
  const Value copy = list.clone();
  EXPECT_TRUE(copy["n"].isSame(copy));
  EXPECT_EQ(copy, list);
  EXPECT_EQ(Json::write(list), "[7,8]");
  EXPECT_EQ(Amf3::read(*Amf3::write(list)).value, list);

  // What is taken out of a cycle does not keep it, and does not miss it.
  Value part = Amf3::read(bytes({9, 3, 1, 9, 3, 1, 9, 0})).value[0];
  EXPECT_TRUE(part[0].isNull());
  EXPECT_EQ(part.size(), 1u);
}

TEST(Amf3, ReadsMessagesOfTheRemotingProtocol) {
  std::string acknowledge = bytes({10, 7, 7, 'D', 'S', 'K', 0x81, 3, 4, 9, 12, 33});
  for (int byte = 0; byte < 16; ++byte)
    acknowledge += static_cast<char>(byte);
  acknowledge += bytes({12, 2, 0, 0});
  const Amf3::Result result = Amf3::read(acknowledge);
  ASSERT_TRUE(result) << result.error;
  EXPECT_EQ(result.value["body"], 9);
  EXPECT_EQ(result.value["clientId"], "00010203-0405-0607-0809-0A0B0C0D0E0F");
  EXPECT_EQ(result.value["messageId"], "00010203-0405-0607-0809-0A0B0C0D0E0F");
  EXPECT_EQ(result.value.className(), "flex.messaging.messages.AcknowledgeMessageExt");
  EXPECT_EQ(result.consumed, acknowledge.size());

  for (const auto& [operation, name] : {std::pair(5, "client_ping"), std::pair(20, "invalid.20")}) {
    const Value command = Amf3::read(bytes({10, 7, 7, 'D', 'S', 'C', 0, 0, 1, 4, operation})).value;
    EXPECT_EQ(command["operationName"], name);
  }
}

TEST(Amf3, TellsWhatIsNoAmf3FromWhatIsBroken) {
  EXPECT_FALSE(Amf3::read("{\"a\":1}").isAmf3);
  EXPECT_FALSE(Amf3::read("\r\n").isAmf3);
  EXPECT_TRUE(Amf3::read(bytes({9, 3, 1, 13})));
  const struct {
    std::string bytes;
    std::string error;
  } rows[] = {
      {"", "Unexpected end of the data"},
      {bytes({6, 5, 'h'}), "Unexpected end of the data"},
      {bytes({6, 4}), "AMF3::getStringReference - Error : Undefined string reference '2'"},
      {bytes({9, 2}), "AMF3::getObjectReference - Error : Undefined object reference '1'"},
      {bytes({10, 9}), "AMF3::getTraitReference - Error : Undefined trait reference '2'"},
      {bytes({9, 0xff, 0xff, 0xff, 0xff, 1}), "Unexpected end of the data"},
      {bytes({10, 0xff, 0xff, 0xff, 0xff, 1}), "Unexpected end of the data"},
  };
  for (const auto& row : rows)
    EXPECT_EQ(Amf3::read(row.bytes).error, row.error);
  std::string deep;
  for (int level = 0; level < 100000; ++level)
    deep += bytes({9, 3, 1});
  EXPECT_EQ(Amf3::read(deep).error, "Nested too deeply");
}

TEST(Amf3, WritesWhatItReads) {
  const Value shared = Value::list({1, 2});
  Value level = Json::parse(R"({"tileMap":[[[20000],[]],[[-1,268435455,268435456,-268435457,0.5]]],
      "name":"Ü","":{"empty":"key"},"names":["name","Ü",""],"flags":[true,false,null]})");
  level.set("first", shared);
  level.set("second", shared);
  level.set("date", Value::date(1e12));
  level.set("bytes", Value::bytes("\x01\xff"));
  level.setClassName("Level");
  level.set("missing", {});
  const Value back = Amf3::read(*Amf3::write(level)).value;
  EXPECT_EQ(back, level) << Json::write(back);
  EXPECT_TRUE(back["first"].isSame(back["second"]));

  const std::string packed = Base64::encode(Lzma::compress(*Amf3::write(level)));
  EXPECT_EQ(Amf3::read(*Lzma::uncompress(*Base64::decode(packed))).value, level);
}

// Inputs on which the fuzzer once stumbled.
TEST(Amf3, KeepsWhatItHasRead) {
  std::string doubling = bytes({10, 7, 7, 'D', 'S', 'C', 0, 0, 1});  // an operation made of lists
  for (int level = 0; level < 100; ++level)
    doubling += bytes({9, 5, 1});
  doubling += bytes({9, 1, 1});
  for (int level = 100; level > 0; --level)
    doubling += bytes({9, 0x80 | (level + 1) * 2 >> 7, (level + 1) * 2 & 0x7f});
  const std::string rows[] = {
      bytes({10, 0x1b, 3, 'P', 1, 0, 1}),  // an entry without name and value
      bytes({9, 5, 1, 9, 1, 1, 9, 2}),     // an empty list first of all
      bytes(
          {10, 11, 1, 3, 'a', 9, 3, 1, 4, 1, 3, 'a', 9, 2, 1}),  // a list whose key was taken over by itself
      doubling,
  };
  for (const std::string& row : rows) {
    const Amf3::Result result = Amf3::read(row);
    ASSERT_TRUE(result) << result.error;
    EXPECT_EQ(Amf3::read(*Amf3::write(result.value)).value, result.value);
    EXPECT_EQ(result.value.clone(), result.value);
  }
}

}  // namespace
}  // namespace ravelo
