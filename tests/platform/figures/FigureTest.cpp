/*
 * Plays the animations of a puppet without a window and compares its parts with values from a
 * second document. The fixture is also the figure's mediator: it reads poses from JSON files and
 * hands out one texture object for each picture name, so a picture is recognised by its pointer.
 * The figure hangs on a layer's stage, and time passes for it when a test advances that layer's
 * clock. A listener counts the completed passes in a member that tests compare at their end.
 */
#include <gtest/gtest.h>

#include <map>
#include <numbers>

#include "../layout/LayoutPage.h"
#include "platform/display/Image.h"
#include "platform/figures/Figure.h"
#include "platform/graphics/CountingRenderer.h"

namespace ravelo {
namespace {

Value readDocument(const std::string& name) {
  return Json::parse(
      readFile(std::filesystem::path(SOURCE_DIR "/tests/platform/figures") / (name + ".json")));
}

class FigureTest : public testing::Test, public LayoutMediator, public Lifetime {
 protected:
  FigureTest() {
    layer.stage().addChild(figure);
    figure->addEventListener(Figure::COMPLETE, listener([this](const Event&) { ++passes; }));
  }

  void advance(double seconds) { layer.clock().advanceTime(seconds); }
  // Tries the path as it stands, then below "whole", then below "whole|torso", and takes the first
  // hit, so a test can write "leg" without knowing how deep it hangs. Null if none of the three
  // leads to a node.
  std::shared_ptr<Node> part(std::string_view path) const {
    for (const std::string group : {"", "whole|", "whole|torso|"})
      if (auto found = LayoutBuilder::find(figure->childAt(0), group + std::string(path))) return found;
    return nullptr;
  }

  // Pictures differ in size, as a closed eye does from an open one.
  std::shared_ptr<const Texture> getTexture(std::string_view name) override {
    // The lookup inserts an empty entry before the size is read: the first picture becomes 10
    // high, the second 20, and no two names share a height.
    auto& picture = pictures[std::string(name)];
    if (!picture)
      picture = std::make_shared<Texture>(
          renderer.createTexture(Bitmap(10, 10 * static_cast<int>(pictures.size()))));
    return picture;
  }
  std::vector<std::shared_ptr<const Texture>> getTextures(std::string_view) override { return {}; }
  std::shared_ptr<const pugi::xml_document> getXml(std::string_view) override { return nullptr; }
  Value getObject(std::string_view name) override {
    return name == "poses" ? readDocument("puppet")["poses"] : readDocument(std::string(name));
  }

  CountingRenderer renderer;
  std::map<std::string, std::shared_ptr<const Texture>> pictures;
  Fonts fonts{renderer, FONT_DIR};
  LayoutBuilder builder{fonts, *this};
  Layer layer;
  // Stands below the renderer, pictures and builder because members are made in this order, and
  // making the figure may already ask this mediator for pictures.
  const std::shared_ptr<Figure> figure =
      Figure::make("puppet", builder, *this, [](const std::string& problem) { ADD_FAILURE() << problem; });
  int passes = 0;
};

// An animation, the next one again and again, and one that cuts it off and stays: poses, tracks, groups and
// what runs beside them.
TEST_F(FigureTest, MovesAsItsDocumentSays) {
  constexpr double STEP = 0.07;
  figure->play("wave");
  figure->queue("hop", true);
  int step = 0;
  for (const Value values = readDocument("puppet_values"); const Value& moment : values.items()) {
    SCOPED_TRACE(moment["time"].toNumber());
    // Half a step of slack keeps rounding from adding or losing a step: for a moment at 0.14 the
    // loop runs at 0 and at 0.07, then stops.
    for (; step * STEP < moment["time"].toNumber() - STEP / 2; ++step) {
      if (step == 40) figure->play("wave");
      advance(STEP);
    }
    for (const auto& [path, expected] : moment["parts"].entries()) {
      SCOPED_TRACE(path);
      const auto node = part(path);
      ASSERT_TRUE(node);
      // In the order of the expected array, whose angles are in degrees. After these six numbers
      // come the visibility at 6 and, for images, the picture's name at 7.
      const double values_[] = {node->rotation() * 180 / std::numbers::pi,
                                node->x(),
                                node->y(),
                                node->scaleX(),
                                node->scaleY(),
                                node->alpha()};
      for (std::size_t i = 0; i < std::size(values_); ++i)
        EXPECT_NEAR(values_[i], expected[i].toNumber(), 2e-4) << i;
      EXPECT_EQ(node->isVisible(), expected[6].toFlag());
      if (const auto* image = dynamic_cast<const Image*>(node.get())) {
        EXPECT_EQ(image->texture(), getTexture(expected[7].text())) << expected[7].text();
      }
    }
  }
  EXPECT_EQ(passes, 5);
}

TEST_F(FigureTest, TurnsANewPictureRoundTheSameJoint) {
  figure->play("wave");
  advance(0.2);
  const auto eyes = std::dynamic_pointer_cast<Image>(part("head|eyes"));
  EXPECT_EQ(eyes->texture(), getTexture("grinning"));
  // The joint lies a quarter of the way down. A pivot kept from a picture of another height would
  // miss it.
  EXPECT_NEAR(eyes->pivotY(), getTexture("grinning")->height() / 4, 1e-9);
}

TEST_F(FigureTest, WearsASkinThroughAllThatItDoes) {
  const auto pictureOf = [this](const char* path) {
    return std::dynamic_pointer_cast<Image>(part(path))->texture();
  };
  figure->changeSkin("winter");
  EXPECT_EQ(pictureOf("leg"), getTexture("boot"));
  figure->play("wave");
  advance(0.2);
  EXPECT_EQ(pictureOf("head|eyes"), getTexture("shivering")) << "grinning, in summer";
  // No time passes after this change: the pictures on show must follow at once, also the eyes that
  // the animation has set.
  figure->changeSkin("");
  EXPECT_EQ(pictureOf("leg"), getTexture("leg"));
  EXPECT_EQ(pictureOf("head|eyes"), getTexture("grinning"));
}

TEST_F(FigureTest, WaitsForTheEndOfAPass) {
  figure->play("hop", true);
  advance(0.7);
  figure->queue("wave");
  // An unknown name must neither push out the wave queued before it nor reach the problem
  // callback, which would fail the test.
  figure->queue("no such animation");
  advance(0.4);
  EXPECT_FALSE(part("bent_arm")->isVisible());
  advance(0.3);  // the second pass is over
  EXPECT_TRUE(part("bent_arm")->isVisible());
  EXPECT_EQ(passes, 2);
}

TEST_F(FigureTest, MovesOnlyOnTheScreen) {
  EXPECT_TRUE(figure->isOnClock());
  figure->removeFromParent();
  EXPECT_FALSE(figure->isOnClock());
}

}  // namespace
}  // namespace ravelo
