#include <gmock/gmock.h>

#include "LayoutPage.h"
#include "platform/controls/ScrollContainer.h"
#include "platform/text/TextField.h"

namespace ravelo {
namespace {

int distance(Color one, Color other) {
  const auto apart = [](std::uint32_t a, std::uint32_t b) { return std::abs(int(a) - int(b)); };
  return std::max({apart(redOf(one), redOf(other)), apart(greenOf(one), greenOf(other)),
                   apart(blueOf(one), blueOf(other))});
}

int countPixels(const Bitmap& frame, const Rectangle& area, Color color) {
  int count = 0;
  for (int y = int(area.y); y < area.bottom(); ++y)
    for (int x = int(area.x); x < area.right(); ++x)
      count += distance(frame.colorAt(x, y), color) <= 6;
  return count;
}

// The page to look at: every kind of node in two languages. RAVELO_PNG says where to put the picture,
// RAVELO_SIZE how large the window is ("2560x1440"), RAVELO_LAYOUT which other document to show.
TEST(Specimen, ShowsEveryKindOfNode) {
  const auto setting = [](const char* name, std::string usual) {
    const char* value = std::getenv(name);
    return value ? std::string(value) : usual;
  };
  int width = 0;
  int height = 0;
  ASSERT_EQ(std::sscanf(setting("RAVELO_SIZE", "1280x720").c_str(), "%dx%d", &width, &height), 2);
  LayoutPage page(width, height);
  const std::string document = setting("RAVELO_LAYOUT", "specimen");
  const auto root = page.show(document);
  ASSERT_TRUE(root);
  if (root->pivotX() != 0) root->setPosition(640, 360);
  const Bitmap frame = page.draw();
  std::filesystem::create_directories(BINARY_DIR "/frames");
  ASSERT_TRUE(frame.savePng(setting("RAVELO_PNG", BINARY_DIR "/frames/specimen.png")));
  EXPECT_THAT(page.errors, testing::IsEmpty());
  if (document != "specimen") return;

  const auto onScreen = [&](std::string_view path) {
    const auto field = std::dynamic_pointer_cast<TextField>(LayoutBuilder::find(root, path));
    const Rectangle place = field->matrixToStage().boundsOf(field->textBounds());
    const double scale = width / 1280.0;
    return Rectangle{place.x * scale, place.y * scale, place.width * scale, place.height * scale};
  };
  // Letters are solid, in their own colour, in both languages, with their rim.
  const int pixels = width * width / 1280 / 1280;
  EXPECT_GT(countPixels(frame, onScreen("english|moves"), WHITE), 1500 * pixels);
  EXPECT_GT(countPixels(frame, onScreen("english|moves"), 0x1A1550), 800 * pixels);
  EXPECT_GT(countPixels(frame, onScreen("russian|score"), 0xFFE07A), 400 * pixels);
  EXPECT_GT(countPixels(frame, onScreen("russian|title"), WHITE), 600 * pixels);
}

// A letter's edge is one pixel wide at most, whatever the size of the window and wherever the text stands.
TEST(Specimen, TextIsSharpInEveryWindow) {
  for (const int width : {640, 1000, 1280, 1920, 2560}) {
    LayoutPage page(width, width * 9 / 16);
    const double scale = width / 1280.0;
    auto text = std::make_shared<TextField>(page.fonts, 200, 100, "H");
    text->setFontSize(70);
    text->setPosition(100.3, 100.7);
    page.layer.stage().addChild(text);
    const Bitmap frame = page.draw();

    const Rectangle place = text->matrixToStage().boundsOf(text->textBounds());
    const int row = int((place.y + place.height * 0.35) * scale);  // through both stems, above the bar
    int edges = 0;
    int solid = 0;
    for (int x = int((place.x - 4) * scale); x < (place.right() + 4) * scale; ++x) {
      const Color color = frame.colorAt(x, row);
      solid += distance(color, WHITE) < 16;
      edges += distance(color, WHITE) >= 16 && distance(color, 0x000000) >= 16;
    }
    EXPECT_LE(edges, 4) << width;
    EXPECT_NEAR(solid, 13 * scale, 3.5 + scale) << width;
  }
}

// A text in motion is drawn by stretching letters of another size: it must not jump when it stops.
TEST(Specimen, TextStaysInPlaceWhenItStops) {
  LayoutPage page(640, 360);
  auto text = std::make_shared<TextField>(page.fonts, 300, 100, "Hop");
  text->setFontSize(60);
  text->alignPivot();
  text->setPosition(640, 360);
  page.layer.stage().addChild(text);
  page.draw();
  text->setScale(2.6);
  text->setRotation(0.2);
  const Bitmap moving = page.drawFrame();
  const Bitmap still = page.drawFrame();
  std::int64_t apart = 0;
  std::int64_t ink = 0;
  for (int y = 0; y < still.height(); ++y)
    for (int x = 0; x < still.width(); ++x) {
      apart += distance(moving.colorAt(x, y), still.colorAt(x, y));
      ink += distance(still.colorAt(x, y), 0x000000);
    }
  EXPECT_GT(ink, 0);
  EXPECT_LT(apart, ink / 12);
}

// What stands in content/layouts must be without fault. Pictures of other packs are not loaded here.
TEST(Layouts, AllDocumentsAreInOrder) {
  LayoutPage page(1280, 720);
  for (const auto* type : {"character", "fourStateButton"})  // higher rooms bring them
    page.builder.addFactory(type, [](const LayoutNode&) { return std::make_shared<Container>(); });
  int count = 0;
  for (const auto& file : std::filesystem::directory_iterator(LayoutPage::LAYOUTS)) {
    if (file.path().extension() != ".json" || file.path().stem() == "styles") continue;
    EXPECT_TRUE(page.show(file.path().stem().string())) << file.path();
    ++count;
  }
  std::erase_if(page.errors, [](const std::string& error) {
    return error.find("unknown picture") != error.npos || error.find("no pictures begin") != error.npos;
  });
  EXPECT_THAT(page.errors, testing::IsEmpty());
  EXPECT_GE(count, 4);
}

}  // namespace
}  // namespace ravelo
