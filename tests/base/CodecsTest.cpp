#include <gtest/gtest.h>

#include "base/Base64.h"
#include "base/JsonUtil.h"
#include "base/Lzma.h"
#include "base/Md5.h"
#include "base/StringUtils.h"
#include "base/Zip.h"
#include "base/ZipFile.h"
#include "base/Zlib.h"

namespace ravelo {
namespace {

std::string noise(std::size_t size) {
  std::string bytes;
  std::uint32_t state = 1;
  while (bytes.size() < size)
    bytes += static_cast<char>((state = state * 1664525 + 1013904223) >> 24);
  return bytes;
}

TEST(Compression, GivesBackWhatItPacked) {
  for (const std::string& content :
       {std::string(), std::string("a"), std::string(3000000, 'x'), noise(300000)}) {
    const std::string zlib = Zlib::compress(content);
    const std::string lzma = Lzma::compress(content);
    EXPECT_EQ(Zlib::uncompress(zlib + "more"), content);
    EXPECT_EQ(Lzma::uncompress(lzma), content);
    EXPECT_FALSE(Zlib::uncompress(zlib.substr(0, zlib.size() - 1)));
    EXPECT_TRUE(Zlib::isWhole(zlib + "more"));
    EXPECT_FALSE(Zlib::isWhole(zlib.substr(0, zlib.size() - 1)));
    EXPECT_FALSE(Lzma::uncompress(lzma.substr(0, lzma.size() - 1)));
    EXPECT_EQ(Zlib::uncompress(zlib, content.size()), content);
    EXPECT_EQ(Lzma::uncompress(lzma, content.size()), content);
    if (content.empty()) continue;
    EXPECT_FALSE(Zlib::uncompress(zlib, content.size() - 1));
    EXPECT_FALSE(Lzma::uncompress(lzma, content.size() - 1));
  }
  EXPECT_FALSE(Zlib::uncompress("{\"success\":true}"));
  EXPECT_FALSE(Lzma::uncompress("{\"success\":true}"));
}

TEST(Compression, ReadsLzmaOfKnownSize) {
  // "ravelo ravelo ravelo", its size in the header and no mark at the end.
  const std::string packed = *Base64::decode("XQAAAQAUAAAAAAAAAAA5GEsy7HfLRs2nzQAA");
  EXPECT_EQ(Lzma::uncompress(packed), "ravelo ravelo ravelo");
}

TEST(Base64, FollowsTheStandard) {
  const std::pair<std::string, std::string> rows[] = {
      {"", ""},        {"f", "Zg=="},          {"fo", "Zm8="},
      {"foo", "Zm9v"}, {"foobar", "Zm9vYmFy"}, {"\xff\xef\xbf", "/++/"},
  };
  for (const auto& [bytes, text] : rows) {
    EXPECT_EQ(Base64::encode(bytes), text);
    EXPECT_EQ(Base64::decode(text), bytes);
    EXPECT_EQ(Base64::decode(text.substr(0, text.find('='))), bytes);
  }
  for (const char* text : {"A", "AAAAA", "AA=A", "AA\nA", "=", "====", "Zm9v!"})
    EXPECT_FALSE(Base64::decode(text)) << text;
}

TEST(Base64, ReadsServerRepliesInWhateverFormTheyCome) {
  const std::string text = R"({"name":"Мяч ??>>","success":true})";
  const std::string encoded = StringUtils::B64Encode(text);
  EXPECT_EQ(StringUtils::B64Decode(encoded), text);
  EXPECT_EQ(StringUtils::B64Decode(StringUtils::B64Encode(text, true, true)), text);
  std::string ofServer = encoded;
  std::replace(ofServer.begin(), ofServer.end(), '/', '-');
  std::replace(ofServer.begin(), ofServer.end(), '+', '_');
  EXPECT_EQ(StringUtils::B64Decode(ofServer.insert(8, "\r\n")), text);
  for (const char* plain : {"", "{}", "[1,2]", "not base64", "true", "error"})
    EXPECT_EQ(StringUtils::B64Decode(plain), plain);
  EXPECT_EQ(StringUtils::B64Decode("e30="), "{}");
}

TEST(Md5, GivesTheKnownDigests) {
  EXPECT_EQ(md5(""), "d41d8cd98f00b204e9800998ecf8427e");
  EXPECT_EQ(md5("Мяч"), "a951565be5bfefb33594d661faf04425");
}

TEST(JsonUtil, ForgivesWhatPeopleWrite) {
  const struct {
    const char* text;
    Value value;
  } rows[] = {
      {"// settings\n{\"a\" /* one */ : 0x1F, \"b\":-0X1f}", Value::map({{"a", 31}, {"b", -31}})},
      {"[007, 1., .5]", {}},
      {"[007, 1.,\v\"line\nbreak \\x \\u0041\"] and more", Value::list({7, 1, "line\nbreak x A"})},
      {R"("\u00zz\ud83d\ude00 \u12"x")", "z😀 x"},
      {R"({"a":1,"a":2} )", Value::map({{"a", 2}})},
      {"1e5", 100000},
      {"null", nullptr},
  };
  for (const auto& row : rows)
    EXPECT_EQ(JsonUtil::parse(row.text), row.value) << row.text;
  EXPECT_EQ(JsonUtil::iParse("1e5"), 1);
}

TEST(JsonUtil, SaysWhereItGaveUp) {
  const struct {
    const char* text;
    const char* message;
    std::size_t position;
  } rows[] = {
      {"", "Syntax Error", 0},         {" /* */ ", "Syntax Error", 7},      {"[1,]", "Syntax Error", 3},
      {"{\"a\":1,}", "Bad String", 7}, {"[1e5]", "Bad Array", 2},           {"tru", "Syntax Error", 3},
      {"-", "Bad Number", 1},          {"0x", "mal formed Hexadecimal", 2}, {"{\"a\"}", "Bad Object", 4},
      {"/x", "Syntax Error", 1},       {"/* ", "Unterminated Comment", 3},  {"\"abc", "Bad String", 4},
      {"{a:1}", "Bad String", 1},      {"\"\\", "Bad String", 2},
  };
  for (const auto& row : rows) {
    Json::Error error;
    EXPECT_TRUE(JsonUtil::iParse(row.text, &error).isMissing()) << row.text;
    EXPECT_EQ(error.message, row.message) << row.text;
    EXPECT_EQ(error.position, row.position) << row.text;
  }
}

TEST(Zip, ReadsWhatOtherProgramsPackAndRefusesWhatIsDamaged) {
  const std::string text(5000, 'x');
  const auto archive = zipFile({{"a.txt", "hello"}, {"folder/b.txt", text}, {"", ""}});
  std::string problem;
  const auto files = Zip::read(archive, problem);
  ASSERT_TRUE(files) << problem;
  ASSERT_EQ(files->size(), 3u);
  EXPECT_EQ(files->at(0).content, "hello");
  EXPECT_EQ(files->at(1).name, "folder/b.txt");
  EXPECT_EQ(files->at(1).content, text);

  auto changed = archive;
  changed[archive.find("hello")] = 'j';
  EXPECT_FALSE(Zip::read(changed, problem));
  EXPECT_EQ(problem, "\"a.txt\" is damaged");
  for (std::size_t size = 0; size < archive.size(); size += 7)
    EXPECT_FALSE(Zip::read(archive.substr(0, size), problem)) << size;
  for (std::size_t place = 0; place < archive.size(); ++place) {  // whatever stands there, it comes to an end
    changed = archive;
    changed[place] = '\xFF';
    Zip::read(changed, problem);
  }
}

}  // namespace
}  // namespace ravelo
