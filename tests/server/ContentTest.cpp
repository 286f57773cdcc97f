#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <set>
#include <stdexcept>
#include <string>
#include <vector>

#include "base/Json.h"
#include "server/Content.h"

namespace ravelo {
namespace {

const Content& content() {
  static const Content read = Content::read(SOURCE_DIR "/content");
  return read;
}

// The game shows English where a translation is missing; players should never see it.
TEST(ContentTest, EveryTextIsTranslated) {
  EXPECT_THAT(content().untranslated, testing::IsEmpty());
  for (const auto& [post, fields] : content().viralTokens.entries())
    EXPECT_EQ(fields.size(), 6u) << post;
  const Value& languages = content().tokens.entries().front().value;
  const auto expectAll = [&](const std::string& name, const Value& texts) {
    for (const auto& [language, text] : languages.entries())
      EXPECT_TRUE(texts.has(language)) << name << " in " << language;
  };
  const Value startTexts = Content::readJson(SOURCE_DIR "/content/data/start_texts.json");
  for (const auto& [name, texts] : startTexts.entries())
    expectAll("start_texts.json: " + name, texts);
  for (const auto& [id, product] : content().products.entries())
    if (product.has("title")) expectAll("products.json: " + product["code"].toText(), product["title"]);
}

TEST(ContentTest, LevelsStandUnderTheirNumbers) {
  std::string name = std::filesystem::temp_directory_path() / "ravelo-content-XXXXXX";
  const std::filesystem::path folder = mkdtemp(name.data());
  for (const char* part : {"data", "texts"}) {
    std::filesystem::create_directory_symlink(std::filesystem::path(SOURCE_DIR "/content") / part,
                                              folder / part);
  }
  std::filesystem::create_directory(folder / "levels");
  std::ofstream(folder / "levels/10.json") << R"({"movesLimit": 20})";
  std::ofstream(folder / "levels/9.json") << R"({"version": "002", "settings": {"movesLimit": 15}})";
  std::ofstream(folder / "levels/_idea.json") << "{";
  EXPECT_EQ(
      Json::write(Content::read(folder).gameData["levels"]),
      R"({"9":{"version":"002","settings":{"movesLimit":15}},"10":{"version":"000","settings":{"movesLimit":20}}})");
  std::ofstream(folder / "levels/level_11.json") << "{}";
  EXPECT_THROW(Content::read(folder), std::runtime_error);
  std::filesystem::remove_all(folder);
}

TEST(ContentTest, TheShopsFindTheirProducts) {
  std::multiset<std::string> codes;
  for (const auto& [id, product] : content().products.entries()) {
    codes.insert(product["code"].toText());
    EXPECT_EQ(id, product["id"].toText());
    const bool forMoney = product["type"].text() == "pack";
    EXPECT_GT(product[forMoney ? "price" : "priceCoins"].toNumber(), 0) << id;
  }
  std::vector<std::string> expected{"life", "prefail_pack_0", "prefail_pack_discount", "prefail_pack_extra"};
  for (int i = 1; i <= 5; ++i)
    expected.push_back("super_deal_" + std::to_string(i));
  for (const auto& powerUp : content().gameData["powerUps"].items()) {
    if (powerUp["type"].text() == "prefail") continue;
    for (int i = 0; i < 4; ++i)
      expected.push_back(powerUp["code"].toText() + "_pack_" + std::to_string(i));
  }
  for (const auto& code : expected)
    EXPECT_EQ(codes.count(code), 1u) << code;
}

}  // namespace
}  // namespace ravelo
