/*
 * Checks how a figure comes out of a zip archive and which form of a layout is picked. A PNG page,
 * an atlas line and a JSON document are zipped in memory. One archive goes through the installed
 * folder and SpineParser until SBuilder can build the figure; damaged ones go straight to the
 * converter and must end in a single error event and a line in the log. The last test uses no
 * archive: it sets network, skin and language, then asks SBuilder for a document.
 */
#include <gmock/gmock.h>

#include <string>
#include <utility>
#include <vector>

#include "UiTest.h"
#include "base/ZipFile.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "platform/figures/Figure.h"
#include "platform/graphics/Bitmap.h"
#include "platform/graphics/Renderer.h"
#include "platform/graphics/Texture.h"
#include "ui/characters/SpineParser.h"
#include "ui/characters/ZipToSpineAssetConverter.h"
#include "ui/layout/SBuilder.h"

namespace ravelo {
namespace {

using Files = std::vector<std::pair<std::string, std::string>>;

class FigureImportTest : public UiTest {
 protected:
  // Saved and read back so that page holds real PNG bytes for the archives. Its 64 by 32 pixels
  // bound the regions an atlas may name.
  FigureImportTest() {
    Bitmap(64, 32).savePng(folder / "page.png");
    page = Folder(folder).read("page.png").value_or("");
  }
  const std::string json =
      R"({"figure": {"children": [{"type": "image", "name": "head", "picture": "hero_head"}]},
                               "animations": {"nod": {"length": 1, "tracks": {"head": {"y": [[0.5, 8]]}}}}})";
  std::string page;
};

TEST_F(FigureImportTest, AnArchiveBesideTheProgramBecomesAFigure) {
  const Folder figures(device->files().installed.path() / "figures");
  ASSERT_TRUE(figures.write(
      "hero.zip",
      zipFile({{"hero.atlas", "hero_head 16 0 40 20\n"}, {"hero.json", json}, {"hero.png", page}})));
  ASSERT_TRUE(figures.write("notes.txt", "not a figure"));
  // Must fail before parsing, or the later success would prove nothing about the archive.
  EXPECT_FALSE(SBuilder::buildFigure("hero"));
  SpineParser::parseInstalled();
  auto& assets = Framework::assetManager();
  ASSERT_TRUE(happens([&assets] { return !assets.getObject("hero").isMissing(); }));
  // A pack with a picture of the same name comes and goes.
  assets.addAsset("hero_head", std::make_shared<Texture>(device->renderer().createTexture({8, 8})), "pack");
  // The first round builds while the pack's 8 by 8 hero_head is loaded, the second after it is
  // gone. A width of 20 both times shows that the figure keeps its own region.
  for (int time = 0; time < 2; ++time) {
    const auto hero = SBuilder::buildFigure("hero");
    ASSERT_TRUE(hero);
    EXPECT_EQ(hero->width(), 20);
    assets.unload("pack");
  }
}

TEST_F(FigureImportTest, ADamagedArchiveIsToldAndChangesNothing) {
  const std::string atlas = "head 0 0 9 9", loaded = "ZipToSpineAssetConverter::onZipLoaded - ";
  // The name a.atlas.png passes as an atlas in spite of its ending, so that archive lacks only the
  // document. In the last case 90 reaches beyond the page, which is 64 wide.
  const struct {
    std::string archive, problem;
  } cases[] = {
      {"no archive", "ZipToSpineAssetConverter::onZipError - this is no zip archive"},
      {zipFile({{"a.atlas", atlas}, {"a.json", json}}),
       loaded + "Insufficient number of files in zip-archive"},
      {zipFile({{"a.atlas", atlas}, {"a.json", json}, {"a.txt", ""}}),
       loaded + "No file of texture in zip-archive"},
      {zipFile({{"a.png", page}, {"b.png", page}, {"a.json", json}}),
       loaded + "No file of atlas in zip-archive"},
      {zipFile({{"a.png", page}, {"a.atlas.png", atlas}, {"b.png", page}}),
       loaded + "No file of json in zip-archive"},
      {zipFile({{"a.png", "?"}, {"a.atlas", atlas}, {"a.json", json}}),
       "ZipToSpineAssetConverter::onLoaderError - the picture is damaged"},
      {zipFile({{"a.png", page}, {"a.atlas", "head 0 0 90 9"}, {"a.json", json}}),
       loaded + "the atlas names no region of the picture"},
  };
  for (const auto& test : cases) {
    ZipToSpineAssetConverter converter("a");
    std::string told;
    // Declared after told, so it is destroyed first: the listener writes to told by reference.
    struct : Lifetime {
    } ears;
    for (const auto type : {ZipToSpineAssetConverter::CONVERTED, ZipToSpineAssetConverter::ERROR})
      converter.addEventListener(type, ears.listener([&told](const Event& event) { told += event.type; }));
    converter.convert(test.archive);
    converter.convert(test.archive);  // one at a time
    ASSERT_TRUE(happens([&told] { return !told.empty(); }));
    // Time for a late second event, which would make told "convertingErrorconvertingError" and
    // fail the comparison.
    turns(3);
    EXPECT_EQ(told, "convertingError") << test.problem;
    EXPECT_NE(Debug::getAllLog().find(test.problem), std::string::npos) << test.problem;
  }
}

// Whatever a screen names may have forms for some players.
TEST_F(FigureImportTest, EachPlayerHasTheFormThatWasMadeForHim) {
  for (const std::string name : {"shop", "shop_fb", "shop_winter", "shop_fb_winter", "shop_ru", "hint_en",
                                 "hint_ru", "hint_ru_winter", "tag_en", "tag_ru", "tag_en_winter"})
    addLayout(name, "{\"name\": \"" + name + "\"}");
  // The skin outranks the language: for winter and ru the tag is tag_en_winter, though tag_ru
  // exists. The network outranks it too, so fb with ru gets shop_fb and not shop_ru. A language
  // without forms, like de, falls back to en, and a skin without forms, like summer, is passed
  // over.
  const struct {
    const char *network, *skin, *language, *shop, *hint, *tag;
  } cases[] = {{"gst", "", "en", "shop", "hint_en", "tag_en"},
               {"gst", "", "ru", "shop_ru", "hint_ru", "tag_ru"},
               {"fb", "", "ru", "shop_fb", "hint_ru", "tag_ru"},
               {"gst", "winter", "de", "shop_winter", "hint_en", "tag_en_winter"},
               {"gst", "winter", "ru", "shop_winter", "hint_ru_winter", "tag_en_winter"},
               {"fb", "winter", "de", "shop_fb_winter", "hint_en", "tag_en_winter"},
               {"fb", "summer", "de", "shop_fb", "hint_en", "tag_en"}};
  for (const auto& test : cases) {
    Settings::setSetting("NETWORK", test.network);
    Settings::setSetting("SKIN_MODIFIER", test.skin);
    Settings::setSetting("LANGUAGE", test.language);
    EXPECT_EQ(SBuilder::document("shop")["name"].toText(), test.shop);
    EXPECT_EQ(SBuilder::document("hint")["name"].toText(), test.hint);
    EXPECT_EQ(SBuilder::document("tag")["name"].toText(), test.tag);
  }
}

}  // namespace
}  // namespace ravelo
