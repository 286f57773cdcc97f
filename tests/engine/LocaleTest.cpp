#include <array>
#include <filesystem>
#include <set>
#include <string>

#include "TestRun.h"
#include "base/Json.h"
#include "engine/core/Framework.h"
#include "engine/locale/Locale.h"
#include "engine/locale/LocaleHandler.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/setup/GameData.h"
#include "platform/assets/AssetManager.h"
#include "platform/controls/Button.h"
#include "platform/text/TextField.h"

namespace ravelo {

namespace {

struct LocaleTest : TestRun {
  LocaleTest() {
    const auto text = [](const char* english, const char* russian) {
      return Value::map({{"en", english}, {"ru", russian}});
    };
    Settings::GAME_TOKENS() = Value::map({
        {"PLAY", text("Play", "Играть")},
        {"TWO_LINES", text(R"(one\ntwo)", R"(раз\nдва)")},
        {"LEVEL_TITLE", text("Level {0} of {1}, {0}! {2}", "Уровень {0}")},
        {"COINS", text("coin|coins|coins", "монета|монеты|монет")},
        {"ONLY_ENGLISH", Value::map({{"en", "Hello"}})},
    });
    Locale::init();
  }
};

TEST_F(LocaleTest, TokensAreFoundWhateverTheirCaseAndMissingOnesShowThemselves) {
  Settings::setSetting("MODE", "DEVELOP");
  EXPECT_EQ(Locale::T("play"), "Play");
  EXPECT_EQ(Locale::T("two_lines"), "one\ntwo");
  EXPECT_EQ(Locale::T("Nobody wrote this"), "Nobody wrote this");
  Settings::setSetting("LANGUAGE", "ru");
  EXPECT_EQ(Locale::T("Play"), "Играть");
  EXPECT_EQ(Locale::T("only_english"), "only_english");

  const auto log = Debug::getAllLog();
  EXPECT_NE(log.find("token 'NOBODY WROTE THIS' does not exists. All languages."), log.npos);
  EXPECT_NE(log.find("token 'ONLY_ENGLISH' does not exists. Language: ru"), log.npos);
  Settings::setSetting("MODE", "PRODUCTION");
  Locale::T("another one");
  EXPECT_EQ(Debug::getAllLog(), log);
}

TEST_F(LocaleTest, ValuesTakeTheirPlaces) {
  EXPECT_EQ(Locale::TEx("level_title", 7, "$&"), "Level 7 of $&, 7! {2}");
  EXPECT_EQ(Locale::TEx("play", 7), "Play");
}

TEST_F(LocaleTest, WordsFollowTheirNumbers) {
  const std::array<std::string_view, 3> forms{"one", "few", "many"};
  EXPECT_EQ(Locale::declOfNum(1, forms), "one");
  EXPECT_EQ(Locale::declOfNum(21, forms), "many");

  Settings::setSetting("LANGUAGE", "ru");
  const std::pair<double, const char*> cases[] = {{1, "one"},   {3, "few"},   {11, "many"},  {21, "one"},
                                                  {24, "few"},  {25, "many"}, {112, "many"}, {0, "many"},
                                                  {1.5, "few"}, {1e12, "few"}};
  for (const auto& [number, form] : cases)
    EXPECT_EQ(Locale::declOfNum(number, forms), form) << number;

  EXPECT_EQ(Locale::applyNumberSuffix(22, Locale::T("coins")), "22\u00a0монеты");
  EXPECT_EQ(Locale::applyNumberSuffix(2.5, "a|b|c"), "2.50\u00a0b");
  EXPECT_EQ(Locale::applyNumberSuffix(7, "a|b"), "7\u00a0a");
}

TEST_F(LocaleTest, NamedValuesAndTextsOfParts) {
  const auto values =
      Value::map({{"amount", 5}, {"currency", "coins"}, {"who", "t|play"}, {"not", "a t|play"}});
  EXPECT_EQ(Locale::replaceTokens("{who}: {amount.currency}, {not}, {stays}", values),
            "Play: 5\u00a0coins, a t|play, {stays}");
  EXPECT_EQ(values["amount.currency"].toText(), "5\u00a0coins");

  const auto parts = Value::list({"t|play", " ", "ans|coins^3", " ", "tex|level_title^5^9"});
  EXPECT_EQ(Locale::localizeText(parts), "Play 3\u00a0coins Level 5 of 9, 5! {2}");
}

TEST_F(LocaleTest, TheGameSpeaksTheLanguagesOfItsTexts) {
  GameData::init();
  const auto languages = Locale::init()->getLocales();
  std::set<std::string> written;
  for (const auto& file : std::filesystem::directory_iterator(SOURCE_DIR "/content/texts"))
    written.insert(file.path().stem().string());
  EXPECT_EQ(std::set<std::string>(languages.begin(), languages.end()), written);
  std::set<std::string> wordings;
  for (const auto& language : languages) {
    Settings::setSetting("LANGUAGE", language);
    EXPECT_TRUE(Locale::has("level_title")) << language;
    wordings.insert(Locale::T("level_title"));
  }
  EXPECT_GT(wordings.size(), 1U);
}

TEST_F(LocaleTest, LayoutsAreBuiltInTheGamesLanguage) {
  struct Mediator : LayoutMediator {
    std::shared_ptr<const Texture> getTexture(std::string_view) override { return nullptr; }
    std::vector<std::shared_ptr<const Texture>> getTextures(std::string_view) override { return {}; }
    std::shared_ptr<const pugi::xml_document> getXml(std::string_view) override { return nullptr; }
    Value getObject(std::string_view) override { return {}; }
  } mediator;
  Settings::setSetting("LANGUAGE", "ru");
  LayoutBuilder builder(Framework::fonts(), mediator);
  builder.setLocalization(Locale::init());
  builder.setLocalizeHook(&LocaleHandler::localize);
  const auto root = builder.build(Json::parse(R"({"children": [
    {"type": "text", "name": "title", "token": "play", "font": "Enter Sansman", "size": [100, 30]},
    {"type": "text", "name": "grows", "token": "play", "font": "Proba Pro", "autoSize": "both", "size": [0, 0]},
    {"type": "button", "name": "ok", "token": "play", "font": "Enter Sansman"}]})"),
                                  "test");
  ASSERT_TRUE(root);
  const auto title = std::dynamic_pointer_cast<TextField>(LayoutBuilder::find(root, "title"));
  const auto grows = std::dynamic_pointer_cast<TextField>(LayoutBuilder::find(root, "grows"));
  const auto ok = std::dynamic_pointer_cast<Button>(LayoutBuilder::find(root, "ok"));
  ASSERT_TRUE(title && grows && ok);
  EXPECT_EQ(title->text(), "Играть");
  EXPECT_EQ(title->format().font, "Republica Minor");
  EXPECT_EQ(ok->text(), "Играть");
  EXPECT_EQ(ok->textFormat().font, "Republica Minor");
  EXPECT_EQ(grows->format().font, "Proba Pro");
  EXPECT_NEAR(grows->pivotX(), grows->ownBounds().width / 2, 1);
  EXPECT_EQ(LocaleHandler::getFontData("Enter Sansman", "fr")["name"].toText(), "Enter Sansman");
}

}  // namespace

}  // namespace ravelo
