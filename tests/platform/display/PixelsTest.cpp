/*
 * Draws nodes into an offscreen window and compares single pixels with colours worked out by hand.
 * One window serves the whole suite, while each test has its own layer and builds its scene with
 * show(). Then draw() renders a frame, reads it back into the member frame and saves it as a PNG,
 * and expectColor() looks into that. The renderer's statistics show in some tests how many quads
 * or how much texture memory it took.
 */
#include <gmock/gmock.h>

#include <cstdlib>
#include <filesystem>
#include <numbers>

#include "platform/display/Image.h"
#include "platform/display/Layer.h"
#include "platform/display/Mesh.h"
#include "platform/display/NineSlice.h"
#include "platform/display/Quad.h"
#include "platform/display/RenderTexture.h"
#include "platform/display/TiledImage.h"
#include "platform/graphics/Renderer.h"
#include "platform/graphics/Window.h"

namespace ravelo {
namespace {

constexpr int WIDTH = 160;
constexpr int HEIGHT = 120;

// Draws a stage of 160 x 120 without any display and looks at the pixels.
class Pixels : public testing::Test {
 protected:
  // Opens the window once for all tests; the driver has to be named before that.
  static void SetUpTestSuite() {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    std::string error;
    Window::Options options;
    options.width = WIDTH;
    options.height = HEIGHT;
    window = Window::open(options, &error);
    ASSERT_TRUE(window) << error;
  }
  static void TearDownTestSuite() { window.reset(); }

  // Checks the window again, as each test would use it, and lays the stage over it one to one, so
  // positions in the tests are pixels.
  void SetUp() override {
    ASSERT_TRUE(window);
    layer.fit({0, 0, WIDTH, HEIGHT}, WIDTH, HEIGHT);
  }

  // A picture of plain stripes, one column a colour, each so many pixels wide.
  std::shared_ptr<Texture> stripes(std::initializer_list<Color> colors, int size, double scaleFactor = 1) {
    Bitmap bitmap(int(colors.size()) * size, size);
    int x = 0;
    for (const Color color : colors)
      for (int column = 0; column < size; ++column, ++x)
        for (int y = 0; y < size; ++y) {
          const std::uint8_t pixel[] = {std::uint8_t(redOf(color)), std::uint8_t(greenOf(color)),
                                        std::uint8_t(blueOf(color)), 255};
          std::copy_n(pixel, 4, bitmap.at(x, y));
        }
    // A scale factor of 2 shows the picture at half its size in pixels.
    return std::make_shared<Texture>(renderer().createTexture(bitmap), scaleFactor);
  }
  Renderer& renderer() const { return window->renderer(); }
  // Places the node on the stage and hands it back in its own type, so a test can go on arranging
  // it.
  template <class Kind>
  std::shared_ptr<Kind> show(std::shared_ptr<Kind> node, double x = 0, double y = 0) {
    node->setPosition(x, y);
    return layer.stage().addChild(node);
  }

  // The result refers to the member frame, which the next call overwrites; copy it to keep it. The
  // saved picture is named after the test, so the last frame of a test is the one that stays.
  const Bitmap& draw() {
    window->beginFrame();
    layer.draw(renderer());
    window->endFrame();
    frame = renderer().readPixels();
    const auto* test = testing::UnitTest::GetInstance()->current_test_info();
    std::filesystem::create_directories(BINARY_DIR "/frames");
    frame.savePng(std::string(BINARY_DIR "/frames/") + test->name() + ".png");
    return frame;
  }
  // Each channel may be off by a little: drivers round differently.
  void expectColor(int x, int y, Color expected) const {
    const Color actual = frame.colorAt(x, y);
    const auto far = [](std::uint32_t one, std::uint32_t other) {
      // The channels are unsigned; without the casts a small negative difference would be a huge
      // number.
      return std::abs(int(one) - int(other)) > 3;
    };
    if (far(redOf(actual), redOf(expected)) || far(greenOf(actual), greenOf(expected)) ||
        far(blueOf(actual), blueOf(expected)))
      ADD_FAILURE() << "at " << x << ", " << y << ": " << std::hex << actual << " instead of " << expected;
  }

  static std::unique_ptr<Window> window;
  Layer layer;
  Bitmap frame;
};

std::unique_ptr<Window> Pixels::window;

TEST_F(Pixels, TintGreyAndBrighten) {
  const auto red = stripes({0xC80000}, 20);
  const auto white = stripes({WHITE}, 20);
  struct Case {
    std::shared_ptr<Texture> texture;
    void (*arrange)(Image&);
    Color color;
  };
  // Worked out by hand: saturation -1 leaves the grey of the red, 0.3 * 200 = 60 or 0x3C.
  // Brightness 0.2 adds 51 to each channel, so 200 becomes 0xFB and 0 becomes 0x33. A dye of 0.9
  // keeps a tenth of the picture: for white that is 25.5 + 0.9 * 67, about 0x56.
  const Case cases[] = {
      {red, [](Image&) {}, 0xC80000},
      {white, [](Image& image) { image.setColor(0x3366CC); }, 0x3366CC},
      {white, [](Image& image) { image.setAlpha(0.5); }, 0x808080},
      {red, [](Image& image) { image.setSaturation(-1); }, 0x3C3C3C},
      {red, [](Image& image) { image.setBrightness(0.2); }, 0xFB3333},
      {red, [](Image& image) { image.setDye(0x434343, 0.9); }, 0x220E0E},
      {white, [](Image& image) { image.setDye(0x434343, 0.9); }, 0x565656},
  };
  int x = 0;
  for (const Case& each : cases) {
    each.arrange(*show(std::make_shared<Image>(each.texture), x));
    x += 20;
  }
  draw();
  // The pictures are 20 wide, so this starts in the middle of the first.
  x = 10;
  for (const Case& each : cases) {
    expectColor(x, 10, each.color);
    x += 20;
  }
  // One quad a picture: no filter needs a second one.
  EXPECT_EQ(renderer().statistics().quads, 7);
}

TEST_F(Pixels, InheritOpacityAndFilters) {
  const auto panel = show(std::make_shared<Container>());
  panel->setAlpha(0.5);
  panel->setSaturation(-1);
  panel->addChild(std::make_shared<Quad>(20, 20, 0xFF0000))->setAlpha(0.5);
  draw();
  // The panel's half and the quad's half leave a quarter. Full red is a grey of 76, and a quarter
  // of it 0x13.
  expectColor(10, 10, 0x131313);
  panel->clearFilter();
  draw();
  // The filter is gone but the opacity stays: a quarter of 255 is 0x40.
  expectColor(10, 10, 0x400000);
}

TEST_F(Pixels, KeepBordersOfNineSlicesAndTiles) {
  // 48 x 16 pixels at a scale factor of 2 are 24 x 8 on the stage, with stripes 8 wide.
  const auto texture = stripes({0xFF0000, 0x00FF00, 0x0000FF}, 16, 2);
  // The rectangle is the middle that stretches. At a width of 100 the red border still ends at 8
  // and the blue one begins at 92.
  const auto bar = show(std::make_shared<NineSlice>(texture, Rectangle{8, 2, 8, 4}));
  bar->setWidth(100);
  bar->setHeight(30);
  show(std::make_shared<TiledImage>(texture, 60, 12), 0, 50);
  draw();
  for (const auto& [x, color] : {std::pair{4, 0xFF0000u},
                                 {6, 0xFF0000u},
                                 {16, 0x00FF00u},
                                 {84, 0x00FF00u},
                                 {94, 0x0000FFu},
                                 {98, 0x0000FFu},
                                 {101, 0u}})
    expectColor(x, 15, color);
  // The tiles repeat every 24, so 28 is red like 4, and 52 and 58 lie in the third tile, which is
  // cut off at 60.
  for (const auto& [x, color] : {std::pair{4, 0xFF0000u},
                                 {12, 0x00FF00u},
                                 {20, 0x0000FFu},
                                 {28, 0xFF0000u},
                                 {52, 0xFF0000u},
                                 {58, 0x00FF00u},
                                 {62, 0u}})
    expectColor(x, 60, color);
  // Tiles that begin at 50 and are 12 high end at 62.
  expectColor(4, 63, 0);
}

TEST_F(Pixels, CutOffWhatLiesOutsideClips) {
  const auto board = show(std::make_shared<Container>(), 10, 10);
  // On the stage this is 20 to 60 across and 10 to 50 down. The inner clip begins at 30 down, so
  // 20 to 60 by 30 to 50 remains, and the samples lie just inside and outside of that.
  board->setClip(Rectangle{10, 0, 40, 40});
  const auto inner = board->addChild(std::make_shared<Container>());
  inner->setClip(Rectangle{0, 20, 100, 100});
  inner->addChild(std::make_shared<Quad>(100, 100, 0x00FF00));
  draw();
  for (const auto& [x, y, color] : {std::tuple{19, 35, 0u},
                                    {21, 35, 0x00FF00u},
                                    {59, 49, 0x00FF00u},
                                    {61, 35, 0u},
                                    {30, 29, 0u},
                                    {30, 51, 0u}})
    expectColor(x, y, color);

  // The two clips no longer meet, so nothing should even be sent to the renderer.
  inner->setPosition(200, 0);
  draw();
  EXPECT_EQ(renderer().statistics().quads, 0);
}

TEST_F(Pixels, FadeTowardsTheEdgeOfASoftClip) {
  struct Soft : Quad {
    using Quad::Quad;
    void draw(Renderer& renderer, const DrawState& state) override {
      DrawState soft = state;
      // Within this rectangle the quad is solid; between it and the edge of the clip it fades. It
      // begins at 40 down, so the upper 40 rows are the border.
      soft.solid = Rectangle{-0.3, 40, 100, 40};
      Quad::draw(renderer, soft);
    }
  };
  for (const int row : {0, 40})  // one in the border, one beside it
    show(std::make_shared<Soft>(80, 40, 0xFFFFFF), 0, row)->setClip(Rectangle{0, -row * 1.0, 80, 80});
  draw();
  // The middle of row 10 is 10.5 / 40 of the way in, and that part of 255 is 0x43; row 30 gives
  // 0xC2 in the same way.
  expectColor(40, 10, 0x434343);
  expectColor(40, 30, 0xC2C2C2);
  expectColor(40, 60, 0xFFFFFF);
}

TEST_F(Pixels, ShowTheStageInsideItsViewport) {
  // Half the size of the stage, so lengths are halved, and it does not begin on a whole pixel.
  layer.fit({20.4, 10, 80, 60}, 160, 120);
  show(std::make_shared<Quad>(500, 500, 0xFF0000));
  // Shown from 20 to 60 across and 10 to 40 down. The red quad behind it is far too large and must
  // end with the viewport.
  show(std::make_shared<Quad>(80, 60, 0x0000FF));
  draw();
  for (const auto& [x, y, color] : {std::tuple{18, 30, 0u},
                                    {22, 12, 0x0000FFu},
                                    {58, 38, 0x0000FFu},
                                    {62, 38, 0xFF0000u},
                                    {99, 69, 0xFF0000u},
                                    {102, 30, 0u},
                                    {50, 71, 0u}})
    expectColor(x, y, color);
}

TEST_F(Pixels, HaveCleanEdgesWhenTurned) {
  const auto quad = show(std::make_shared<Quad>(60, 60), 80, 60);
  // Turns about its middle, which then stands at 80, 60.
  quad->alignPivot();
  quad->setRotation(0.2);
  draw();
  // Row 35 crosses the upper edge. At a slope of about 0.2 the edge needs some five columns to
  // pass one row, and those should be grey.
  int between = 0;
  for (int x = 0; x < WIDTH; ++x) {
    const auto grey = redOf(frame.colorAt(x, 35));
    between += grey > 20 && grey < 235;
  }
  EXPECT_GT(between, 4) << "the upper edge should fade, not step";
  expectColor(80, 60, WHITE);
}

TEST_F(Pixels, ShrinkPicturesWithoutLosingLines) {
  const auto tiles = show(std::make_shared<Container>());
  Bitmap bitmap(256, 256);
  for (int y = 0; y < 256; ++y)
    for (int x = 0; x < 256; x += 8)
      std::fill_n(bitmap.at(x, y), 4, std::uint8_t(255));
  const auto image =
      tiles->addChild(std::make_shared<Image>(std::make_shared<Texture>(renderer().createTexture(bitmap))));
  // Eight columns fall on one pixel. A fair mean is 255 / 8, about 32, while picking single
  // columns could miss the white one.
  image->setScale(0.125);
  draw();
  int least = 255;
  // Leaves out the borders of the 32 pixels, where the picture may fade.
  for (int x = 4; x < 28; ++x)
    least = std::min(least, int(redOf(frame.colorAt(x, 16))));
  EXPECT_GT(least, 10) << "every eighth column is white, so every pixel must have some of it";
}

TEST_F(Pixels, CutHolesIntoTheTutorialSheet) {
  show(std::make_shared<Quad>(WIDTH, HEIGHT, WHITE));
  const auto sheet = show(std::make_shared<RenderTexture>(renderer(), WIDTH, HEIGHT));
  // Black at 0.6 over white leaves 0.4 * 255, which is 0x66.
  sheet->fill(0x000000, 0.6);
  sheet->eraseRectangle({10, 10, 30, 20});
  sheet->eraseCircle({100, 60}, 20);
  draw();
  // The last two points show that the hole is round: they are 18.4 and 22.6 away from the centre,
  // and the radius is 20. Both would lie in a square of that size.
  for (const auto& [x, y, color] : {std::tuple{5, 5, 0x666666u},
                                    {12, 12, 0xFFFFFFu},
                                    {38, 28, 0xFFFFFFu},
                                    {42, 20, 0x666666u},
                                    {20, 32, 0x666666u},
                                    {100, 42, 0xFFFFFFu},
                                    {82, 60, 0xFFFFFFu},
                                    {113, 73, 0xFFFFFFu},
                                    {116, 76, 0x666666u}})
    expectColor(x, y, color);
}

TEST_F(Pixels, AddLightAndFlowFromColorToColor) {
  // Runs from top to bottom. The middle of row 2 is 2.5 hundredths down, so the red has fallen to
  // 0xF9 and the blue has risen to 6.
  show(std::make_shared<Quad>(20, 100))->setGradient(0xFF0000, 0x0000FF);
  show(std::make_shared<Quad>(60, 60, 0x404040), 40, 0);
  struct Light : Quad {
    using Quad::Quad;
    void draw(Renderer& renderer, const DrawState& state) override {
      DrawState light = state;
      // Adds to what is there instead of covering it: 0x40 + 0x80 is 0xC0, and 0x40 + 0x20 is
      // 0x60.
      light.blend = BlendMode::ADD;
      Quad::draw(renderer, light);
    }
  };
  show(std::make_shared<Light>(20, 20, 0x802000), 40, 0);
  draw();
  expectColor(10, 2, 0xF90006);
  expectColor(10, 50, 0x7F0080);
  expectColor(50, 10, 0xC06040);
  expectColor(70, 10, 0x404040);
}

TEST_F(Pixels, CastShadowsAndGlow) {
  show(std::make_shared<Quad>(WIDTH, HEIGHT, 0x808080));
  const auto label = show(std::make_shared<Quad>(20, 20, 0x00FF00), 10, 10);
  // The shadow covers 14 to 34 both ways. At 32, 32 it halves the grey to 0x40, and 12, 32 is
  // beside it.
  label->setShadow(4, 4, 0x000000, 0.5);
  const auto portal = show(std::make_shared<Quad>(20, 20, 0x0000FF), 80, 40);
  portal->setGlow(0xFFFF00, 16);
  draw();
  expectColor(20, 20, 0x00FF00);
  expectColor(32, 32, 0x404040);
  expectColor(12, 32, 0x808080);
  expectColor(90, 50, 0x0000FF);
  // Two rows above the portal the glow is strong, six above it weaker, and at twelve nothing is
  // left of it.
  EXPECT_GT(greenOf(frame.colorAt(90, 38)), 0xC0u);
  EXPECT_GT(greenOf(frame.colorAt(90, 34)), 0x88u);
  expectColor(90, 28, 0x808080);
}

// A panel's shadow is painted once, for every size, and looks as if it were drawn each time.
TEST_F(Pixels, PaintThePanelsShadowOnce) {
  show(std::make_shared<Quad>(WIDTH, HEIGHT, 0xC0C0C0));
  const auto panel = show(std::make_shared<NineSlice>(stripes({0x00FF00}, 30), Rectangle{10, 10, 10, 10}));
  const std::shared_ptr<Node> quad = show(std::make_shared<Quad>(1, 1, 0x00FF00));
  // One wide and one high, so a shadow painted for the first size would look wrong at the second.
  for (const auto& [width, height] : {std::pair{110, 60}, {60, 80}}) {
    // Shows one of the two nodes in the same place, size and shadow, and returns a copy of the
    // frame, as the next draw() overwrites the original.
    const auto look = [&, width = width, height = height](Node& node) {
      for (Node* other : {static_cast<Node*>(panel.get()), quad.get()})
        other->setVisible(other == &node);
      node.setPosition(20, 20);
      node.setWidth(width);
      node.setHeight(height);
      node.setShadow(2, 5, 0x200000, 0.5, 12);
      return draw();
    };
    const Bitmap each = look(*quad), once = look(*panel);
    // The largest difference of any channel in the whole frame.
    int worst = 0;
    for (std::size_t i = 0; i < each.bytes(); ++i)
      worst = std::max(worst, std::abs(each.pixels()[i] - once.pixels()[i]));
    EXPECT_LT(worst, 6);
  }
  draw();
  // The panel is still the visible one, and its shadow costs a few quads only.
  EXPECT_LT(renderer().statistics().quads, 20);
}

TEST_F(Pixels, MergeStillPicturesIntoOneNode) {
  const auto mesh = show(std::make_shared<Mesh>());
  // One tile is moved and recoloured for each add(), so the mesh has to keep the look it had at
  // that moment.
  Image tile(stripes({0xFF0000}, 10));
  for (int column = 0; column < 4; ++column) {
    tile.setPosition(column * 20, 0);
    tile.setColor(column % 2 ? WHITE : 0x800000);
    mesh->add(tile);
  }
  draw();
  expectColor(5, 5, 0x800000);
  expectColor(15, 5, 0);
  expectColor(25, 5, 0xFF0000);
  // The last tile begins at 60 and is 10 wide.
  EXPECT_EQ(mesh->width(), 70);
}

TEST_F(Pixels, KeepTrimmedPicturesInPlace) {
  const auto source = stripes({0xFF0000, 0x00FF00}, 10)->sharedSource();
  // The green half, cut out of a picture of 40 x 30 in which it began at (20, 10).
  const auto trimmed =
      std::make_shared<Texture>(source, Rectangle{10, 0, 10, 10}, 1, Rectangle{-20, -10, 40, 30});
  const auto image = show(std::make_shared<Image>(trimmed));
  // The size is that of the whole picture, not of the part that was kept.
  EXPECT_EQ(image->width(), 40);
  draw();
  // The part stands at 20 to 30 across and 10 to 20 down, as it did before trimming.
  expectColor(25, 15, 0x00FF00);
  expectColor(15, 15, 0);
  expectColor(25, 5, 0);
}

TEST_F(Pixels, CountTheMemoryOfTextures) {
  // Other textures may be alive, so the test compares with this instead of zero.
  const std::size_t before = renderer().statistics().textureBytes;
  auto target = renderer().createTarget(100, 50);
  EXPECT_EQ(renderer().statistics().textureBytes, before + 100 * 50 * 4);
  target.reset();
  EXPECT_EQ(renderer().statistics().textureBytes, before);
}

TEST_F(Pixels, FollowTheWindowToAnySize) {
  window->resize(90, 200);
  layer.fit({0, 0, 90, 200}, 90, 200);
  // Fills the last corner, which would be missing if the old size were still in use.
  show(std::make_shared<Quad>(10, 10, 0xFF0000), 80, 190);
  draw();
  EXPECT_EQ(frame.width(), 90);
  EXPECT_EQ(frame.height(), 200);
  expectColor(85, 195, 0xFF0000);
  // The window is shared, so the tests that follow need the usual size back.
  window->resize(WIDTH, HEIGHT);
}

}  // namespace
}  // namespace ravelo
