#include <gmock/gmock.h>

#include <fstream>
#include <iterator>
#include <pugixml.hpp>
#include <string>
#include <utility>
#include <vector>

#include "platform/graphics/CountingRenderer.h"
#include "platform/text/Fonts.h"
#include "platform/text/TextField.h"

namespace ravelo {
namespace {

class Texts : public testing::Test {
 protected:
  CountingRenderer renderer;
  Fonts fonts{renderer, FONT_DIR};
};

TEST_F(Texts, KnowTheirSizeBeforeAnythingIsDrawn) {
  TextField field(fonts, 200, 50, "Moves");
  const double width = field.textBounds().width;
  EXPECT_GT(width, 40);
  EXPECT_LT(width, 70);
  field.setFontSize(40);
  EXPECT_NEAR(field.textBounds().width, width * 2, 0.01);
  field.setFontSize(20);
  field.setBold(true);
  EXPECT_GT(field.textBounds().width, width);
  field.setText("");
  EXPECT_EQ(field.textBounds().width, 0);
}

TEST_F(Texts, ShrinkBreakOrGrow) {
  const std::string story = "Four in a row make a stripe, five a bomb";
  TextField field(fonts, 120, 60, story);
  EXPECT_GT(field.textBounds().height, 60);
  EXPECT_LE(field.textBounds().width, 120);
  field.setAutoScale(true);
  EXPECT_LE(field.textBounds().height, 60);
  EXPECT_GT(field.textBounds().height, 40);

  field.setAutoScale(false);
  field.setAutoSize(TextField::AutoSize::VERTICAL);
  EXPECT_EQ(field.width(), 120);
  EXPECT_EQ(field.height(), field.textBounds().height);
  field.setAutoSize(TextField::AutoSize::BOTH);
  EXPECT_GT(field.width(), 300);
  const double line = field.height();
  field.setText("one\ntwo\r\n\nfour");
  EXPECT_NEAR(field.height(), line * 4, 0.01);

  // No line begins with a mark: the word goes with it.
  field.setText("Bonne nouvelle");
  const double width = field.textBounds().width;
  field.setAutoSize(TextField::AutoSize::VERTICAL);
  field.setWidth(width + 1);
  field.setText("Bonne nouvelle !");
  EXPECT_NEAR(field.height(), line * 2, 0.01);
  EXPECT_LT(field.textBounds().width, width * 0.75);

  // Its width and height are those of its box: letters never stretch.
  field.setAutoSize(TextField::AutoSize::NONE);
  field.setWidth(70);
  EXPECT_EQ(field.width(), 70);
  EXPECT_EQ(field.scaleX(), 1);
}

TEST_F(Texts, HaveLettersForEveryLanguage) {
  for (const char* family : {"Enter Sansman", "Republica Minor", "Proba Pro", "Verdana"})
    for (const bool bold : {false, true}) {
      const auto font = fonts.find(family, bold);
      std::vector<Letter> letters;
      font->shape("AZazÀÉßñçüœŸ ЖЯжяёЁ 0123456789 ∞×«»—…€%+!?", letters);
      for (const Letter& letter : letters)
        EXPECT_NE(letter.glyph, 0U) << family << " at " << letter.start;
    }
}

TEST_F(Texts, CanBeWrittenWithAPicture) {
  pugi::xml_document description;
  description.load_string(R"(<font><info size="40"/><common lineHeight="40" base="30" rim="30"/><chars>
      <char id="49" x="0" y="0" width="10" height="30" xoffset="0" yoffset="0" xadvance="20"/>
      <char id="50" x="10" y="0" width="20" height="30" xoffset="0" yoffset="0" xadvance="30"/></chars>
      <kernings><kerning first="49" second="50" amount="-4"/></kernings></font>)");
  const Texture picture(renderer.createTexture({64, 64}), 2);
  EXPECT_EQ(fonts.addBitmapFont("scorenumber", picture, description), "");
  TextFormat format;
  format.font = "scorenumber";
  format.size = 20;
  TextField field(fonts, 150, 80, "1x2", format);  // it has no x
  EXPECT_NEAR(field.textBounds().width, (20 - 4 + 30) / 2.0, 0.01);

  renderer.beginFrame(200, 100);
  field.draw(renderer, renderer.frameState());
  renderer.endFrame();
  EXPECT_EQ(renderer.statistics().quads, 2);

  const auto font = fonts.find("scorenumber", false);
  EXPECT_FLOAT_EQ(font->picture('2', {.size = 20, .rim = 3}).v0 - font->picture('2', {.size = 20}).v0,
                  30.0F / 64);
  EXPECT_NE(fonts.addBitmapFont("none", picture, {}), "");

  // Four empty rows were cut off its upper edge: what lies there now is another picture.
  const Texture inAtlas(renderer.createTexture({64, 64}), {0, 20, 30, 26}, 2, {0, -4, 30, 60});
  EXPECT_EQ(fonts.addBitmapFont("cut", inAtlas, description), "");
  const GlyphPicture& cut = fonts.find("cut", false)->picture('2', {.size = 20});
  EXPECT_FLOAT_EQ(cut.v0, 20.0F / 64);
  EXPECT_FLOAT_EQ(cut.y, 4 - 30);
  EXPECT_FLOAT_EQ(cut.height, 26);
}

TEST_F(Texts, ShareDrawCallsWithPictures) {
  const Texture picture(renderer.createTexture({64, 64}), 2);
  TextFormat format;
  format.outline = 3;
  format.shadow.alpha = 0.5;
  renderer.beginFrame(400, 100);
  for (const char* word : {"Уровень", "12", "Moves"}) {
    renderer.drawTexture(picture, {0, 0, 32, 32}, renderer.frameState());
    format.color = word[0] == '1' ? 0xFFE07A : WHITE;
    TextField field(fonts, 400, 100, word, format);
    field.draw(renderer, renderer.frameState());
  }
  renderer.endFrame();
  EXPECT_EQ(renderer.statistics().drawCalls, 1);
  EXPECT_EQ(renderer.statistics().quads, 3 + 3 * (7 + 2 + 5));
}

// A window dragged through many sizes makes letters without end; their pictures must not.
TEST_F(Texts, LetOldLettersGo) {
  TextField field(fonts, 1000, 200, "The quick brown fox jumps over the lazy dog");
  for (int size = 20; size < 140; ++size) {
    field.setFontSize(size);
    renderer.beginFrame(1000, 200);
    field.draw(renderer, renderer.frameState());
    renderer.endFrame();
  }
  EXPECT_LE(renderer.statistics().textureBytes, 17U * 4 << 20);
}

// Missing typefaces are told once each, and the built-in letters take their place.
TEST_F(Texts, AreReadWithoutAnyTypefaceFile) {
  std::vector<std::string> told;
  const auto report = [&](const std::string& problem) { told.push_back(problem); };
  std::ifstream file(FONT_DIR "/Cantarell-Bold.otf", std::ios::binary);
  const std::string letters{std::istreambuf_iterator(file), {}};
  for (const std::string_view builtIn : {std::string_view(letters), std::string_view()}) {
    Fonts bare(renderer, "/nowhere", builtIn);
    bare.setErrorHandler(report);
    for (int times = 0; times < 2; ++times) {
      EXPECT_EQ(TextField(bare, 200, 50, "Moves").textBounds().width > 40, !builtIn.empty());
      bare.find("Comic", false);
    }
    EXPECT_THAT(std::exchange(told, {}),
                testing::ElementsAre("The typeface Cantarell-Regular.otf can't be opened",
                                     "FontManager can not found font with name: Comic"));
    EXPECT_THAT(bare.list(), testing::Contains("fontName = Proba Pro, fontStyle = bold, fontType = missing"));
  }
  EXPECT_THAT(
      fonts.list(),
      testing::Contains("fontName = Enter Sansman, fontStyle = regular, fontType = Cantarell-ExtraBold.otf"));
}

}  // namespace
}  // namespace ravelo
