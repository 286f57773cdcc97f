#include <gmock/gmock.h>

#include "TestRun.h"
#include "base/WithoutKeys.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"

namespace ravelo {

namespace {

using testing::AllOf;
using testing::HasSubstr;
using testing::MatchesRegex;
using testing::Not;

using DebugTest = TestRun;

TEST_F(DebugTest, WritesALineAValueWithLevelAndTime) {
  Debug::log("a", 5);
  Debug::warn(5);
  Debug::error("b");
  EXPECT_THAT(Debug::getAllLog("|"),
              MatchesRegex("\\[LOG\\] [0-9][0-9]:[0-9][0-9]:[0-9][0-9] >> a\\|\\[LOG\\] [0-9:]+ >> 5\\|"
                           "\\[WARNING\\] [0-9:]+ >> \n---BOTE---\nObject type is: \\[int\\]\n"
                           "Object content is: \n5\n---EOTE---\n\\|\\[ERROR\\] [0-9:]+ >> b"));
}

TEST_F(DebugTest, ShowsNoKeyThatOpensAnAccount) {
  Debug::log(Value::map(
      {{"url", "https://a/?ak=SECRET&lang=en"}, {"variables", Value::map({{"authKey", "SECRET"}})}}));
  Debug::error("answer: {\"auth_key\":\"SECRET\",\"network\":\"gst\"}");
  Debug::superLog("AuthKey = SECRET");
  EXPECT_THAT(Debug::getAllLog() + Debug::getSuperLog(), Not(HasSubstr("SECRET")));
  EXPECT_THAT(Debug::getAllLog(), HasSubstr("lang=en"));
  EXPECT_THAT(Debug::getAllLog(), HasSubstr("\"network\":\"gst\""));
}

TEST(WithoutKeys, TheRestOfATextStaysAsItIs) {
  const std::pair<const char*, const char*> texts[] = {
      {"", ""},
      {"speak=loud and take ak", "speak=loud and take ak"},
      {"?ak=12&eid=abcdef|gst&v=1", "?ak=***&eid=abcd...&v=1"},
      {R"({\"authKey\":\"12\",\"a\":1})", R"({\"authKey\":\"***\",\"a\":1})"},
      {"?external_data=%7B%22login%22%7D&v=1", "?external_data=***&v=1"},
      {"ExternalID [abcdef|gst]", "ExternalID [abcd...]"},
      {R"({"id":"0123456789abcdef0123456789abcdef|gst","level":7})", R"({"id":"0123...|gst","level":7})"},
      {R"(\n0123456789abcdef0123456789abcdef%7Cgst)", R"(\n0123...%7Cgst)"},
      {"id: 0123456789abcdef|gst", "id: 0123456789abcdef|gst"},
      {"authKey: \"\", gid: \"abc\"", "authKey: \"\", gid: \"abc\""},
  };
  for (const auto& [text, shown] : texts)
    EXPECT_EQ(withoutKeys(text), shown);
}

TEST_F(DebugTest, ShowsNoGuestsNameWhateverTheServerCallsHim) {
  Settings::USER_AUTH_DATA() = Value::map({{"idExternal", "anna b|gst"}});
  Debug::error("reports=%7B%22id%22%3A%22anna%20b%7Cgst%22%7D&v=1", R"({"id":"anna b|gst","level":7})");
  EXPECT_THAT(Debug::getAllLog(),
              AllOf(Not(HasSubstr("anna")), HasSubstr("&v=1"), HasSubstr(R"("level":7)")));
}

}  // namespace

}  // namespace ravelo
