/*
 * Builds small JSON documents into node trees and checks what stands in them and which errors were
 * reported. The fixture is the builder's mediator and knows one picture and one style sheet; its
 * error handler collects messages in a list instead of stopping the test. Tests on sound documents
 * expect that list to stay empty, while the table of faults at the end expects a certain message
 * and an unharmed sibling. The documents built through the helper are called "box", which is why
 * messages begin with that name.
 */
#include <gmock/gmock.h>

#include "base/Json.h"
#include "platform/controls/Button.h"
#include "platform/display/Image.h"
#include "platform/display/Stage.h"
#include "platform/graphics/CountingRenderer.h"
#include "platform/layout/LayoutBuilder.h"
#include "platform/layout/LayoutNode.h"
#include "platform/text/Fonts.h"
#include "platform/text/TextField.h"

namespace ravelo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class Russian : public LayoutLocalization {
 public:
  std::string getLocalizedText(std::string_view key) override {
    // A key without a translation comes back as it is, which lets a test tell a missing word from
    // a missing lookup.
    return key == "PLAY" ? "Играть" : std::string(key);
  }
  std::string locale() const override { return "ru"; }
};

class Builder : public testing::Test, public LayoutMediator {
 protected:
  Builder() {
    builder.setErrorHandler([this](const std::string& message) { errors.push_back(message); });
    builder.setLocalization(std::make_shared<Russian>());
  }
  std::shared_ptr<Container> build(std::string_view text) { return builder.build(Json::parse(text), "box"); }

  std::shared_ptr<const Texture> getTexture(std::string_view name) override {
    // Null for other names is what makes the builder report an unknown picture.
    return name == "star" ? star : nullptr;
  }
  std::vector<std::shared_ptr<const Texture>> getTextures(std::string_view) override { return {star, star}; }
  std::shared_ptr<const pugi::xml_document> getXml(std::string_view) override { return nullptr; }
  Value getObject(std::string_view name) override {
    return name == "house" ? Json::parse(R"({"big": {"type": "image", "picture": "star", "size": [80, 80]}})")
                           : Value();
  }

  CountingRenderer renderer;
  std::shared_ptr<const Texture> star = std::make_shared<Texture>(renderer.createTexture({80, 80}), 2);
  Fonts fonts{renderer, FONT_DIR};
  LayoutBuilder builder{fonts, *this};
  std::vector<std::string> errors;
};

TEST_F(Builder, FindsNodesByTheirPaths) {
  const auto root = build(R"({"children": [
    {"name": "title", "children": [{"type": "text", "name": "txt_title|ru", "text": "one"}]},
    {"name": "Title", "children": [{"type": "text", "name": "txt", "text": "two"}]},
    {"name": "title", "children": [{"type": "text", "name": "txt", "text": "three"}]}]})");
  // Gives "none" both when the path leads nowhere and when it ends at something other than a text
  // field, so a failed search can be compared like a text.
  const auto textAt = [&](std::string_view path) {
    const auto field = std::dynamic_pointer_cast<TextField>(LayoutBuilder::find(root, path));
    return field ? field->text() : "none";
  };
  EXPECT_EQ(textAt("Title|txt"), "two");
  EXPECT_EQ(textAt("title|txt"), "none");  // the first "title" has no such child
  EXPECT_EQ(textAt("Title|txt|txt"), "none");
  EXPECT_EQ(textAt(""), "none");
  // The suffix stays in the name: whoever shows the document cuts it.
  EXPECT_EQ(root->childNamed<Container>("title")->childAt(0)->name, "txt_title|ru");
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(Builder, StylesGiveWhatTheNodeDoesNotSay) {
  // Three layers meet here: "big" from the sheet gives type and picture, "small" builds on it and
  // replaces the size 80 by 20, and the node adds its place. With the pivot in the middle, the
  // left edge is 100 - 0.5 * 20 = 90 and the top 50 - 10 = 40. Mirroring about that middle leaves
  // the bounds alone, so the sign of the scale is checked separately.
  const auto root = build(R"({"sheet": "house",
    "styles": {"small": {"style": "big", "size": [20, 20], "alpha": 0.5}},
    "children": [{"style": "small", "name": "a", "x": 100, "y": 50, "pivot": 0.5, "scale": [-1, 1]}]})");
  const auto image = root->childNamed<Image>("a");
  ASSERT_TRUE(image);
  EXPECT_EQ(image->texture(), star);
  EXPECT_EQ(image->bounds(), (Rectangle{90, 40, 20, 20}));
  EXPECT_LT(image->scaleX(), 0);
  EXPECT_EQ(image->alpha(), 0.5);
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(Builder, SpeaksThePlayersLanguage) {
  std::vector<std::string> localized;
  // The hook hears of nodes with a "token", with the text already translated. The node "fixed" has
  // a plain "text", which is neither looked up nor reported, although it spells a known key.
  builder.setLocalizeHook([&](Node& node, std::string_view text, const Value&, std::string_view language) {
    localized.push_back(node.name + ' ' + std::string(text) + ' ' + std::string(language));
  });
  const auto root = build(R"({"children": [
    {"type": "button", "name": "btn_play", "picture": "star", "token": "PLAY"},
    {"type": "text", "name": "txt", "token": "UNKNOWN"}, {"type": "text", "name": "fixed", "text": "PLAY"}]})");
  EXPECT_EQ(root->childNamed<Button>("btn_play")->text(), "Играть");
  EXPECT_EQ(root->childNamed<TextField>("txt")->text(), "UNKNOWN");
  EXPECT_EQ(root->childNamed<TextField>("fixed")->text(), "PLAY");
  EXPECT_THAT(localized, ElementsAre("btn_play Играть ru", "txt UNKNOWN ru"));
}

TEST_F(Builder, MakesWhatOtherRoomsAdd) {
  // The builder applies the common properties after the factory returns: x is 7 when the container
  // leaves here and 3 in the finished tree. A property of the factory's own, such as "frame", must
  // not be reported as unknown.
  builder.addFactory("photo", [](const LayoutNode& node) {
    auto made = std::make_shared<Container>();
    made->setX(node.properties["frame"].toNumber());  // the place in the document counts, not this
    made->setAlpha(1);
    made->setTouchable(false);
    return made;
  });
  const auto root = build(R"({"children": [{"type": "photo", "name": "me", "frame": 7, "x": 3}]})");
  ASSERT_TRUE(root->childNamed("me"));
  EXPECT_EQ(root->childNamed("me")->x(), 3);
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(Builder, BuildsEachDocumentAsItIsNow) {
  const auto document = Json::parse(R"({"children": [{"type": "image", "picture": "star"}]})");
  // Building the same document twice must give separate nodes. The next build has the same name
  // but other content, so a tree remembered by its name would show up as a child too many.
  const auto first = builder.build(document, "box");
  EXPECT_NE(first->childAt(0), builder.build(document, "box")->childAt(0));
  EXPECT_EQ(build(R"({"children": []})")->childCount(), 0);
}

// One row of the table below: a document and the full message that it must cause.
struct Fault {
  const char* document;
  const char* message;
};

class Faults : public Builder, public testing::WithParamInterface<Fault> {};

// The document's name, the node's path and what is wrong; the good sibling always stands.
TEST_P(Faults, AreNamedAndLeaveTheRest) {
  const std::string document = GetParam().document;
  const auto root = build(document);
  // Asks that the message be among the errors, not that it be the sole one.
  EXPECT_THAT(errors, testing::Contains(GetParam().message));
  // Documents with a fault at the root have no sibling to look for, and may give no root at all,
  // so the checks below are not for them.
  if (document.find("good") == document.npos) return;
  ASSERT_TRUE(root);
  EXPECT_TRUE(root->childNamed("good"));
}

// A node without a name appears in a path by its place among its siblings, counted from 1: "a|#1"
// is the first child of "a", and "#2" the second child of the root. To have the sibling checked, a
// new row needs a node named "good" directly below the root.
INSTANTIATE_TEST_SUITE_P(
    Documents, Faults,
    testing::Values(
        Fault{R"([1, 2])", "box: a document is a map"},
        Fault{R"({"type": "image", "picture": "star"})", "box: the root must be able to hold children"},
        Fault{
            R"({"children": [{"name": "a", "children": [{"type": "text", "fontSize": "big"}]}, {"name": "good"}]})",
            "box: a|#1: \"fontSize\" takes a number"},
        Fault{R"({"children": [{"type": "image", "name": "a", "fontSize": 3}, {"name": "good"}]})",
              "box: a: image has no property \"fontSize\""},
        Fault{R"({"children": [{"type": "imgae", "name": "a"}, {"name": "good"}]})",
              "box: a: unknown type \"imgae\""},
        Fault{R"({"children": [{"type": "image", "name": "a", "picture": "sta"}, {"name": "good"}]})",
              "box: a: unknown picture \"sta\""},
        Fault{R"({"children": [{"type": "rectangle", "name": "a", "color": "red"}, {"name": "good"}]})",
              "box: a: \"color\" takes a colour like \"#ffcc00\""},
        Fault{R"({"children": [{"name": "a", "x": 1e300}, {"name": "good"}]})",
              "box: a: \"x\" takes a number"},
        Fault{
            R"({"styles": {"s": {"style": "s"}}, "children": [{"name": "a", "style": "s"}, {"name": "good"}]})",
            "box: a: style \"s\" builds on itself"},
        Fault{R"({"children": [{"name": "good"}, 7]})", "box: #2: a node is a map"},
        // A style inside itself, twice: without a limit there would be no end of nodes.
        Fault{R"({"styles": {"s": {"children": [{"style": "s"}, {"style": "s"}]}},
                  "children": [{"name": "good"}, {"name": "a", "style": "s"}]})",
              "box: "
              "a|#1|#1|#1|#1|#1|#1|#1|#1|#1|#1|#1|#1|#1|#1|#1|#1|#1|#1|#1|#1|#1|#1|#1|#1|#1|#1|#1|#1|#1|#1|#"
              "1|#1|"
              "#1|#1|#1|#1|#1|#1|#1: nodes lie too deep inside each other"}));

}  // namespace
}  // namespace ravelo
