/*
 * Checks the figures' documents in two ways. The first test builds each figure, plays its
 * animations one after another on a single stage and collects the screen on a sheet; it fails by
 * itself only when building or saving goes wrong, and the movement is left to the eye. The second
 * needs no screen: it follows the names in the reactions to the animations and sound files they
 * stand for. Both are skipped while the built content is absent.
 */
#include <gtest/gtest.h>

#include <set>
#include <string>

#include "base/Json.h"
#include "board/actions/FrameSheet.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Quad.h"
#include "platform/display/Stage.h"
#include "platform/figures/Figure.h"
#include "ui/ScreenRun.h"
#include "ui/layout/SBuilder.h"

namespace ravelo {
namespace {

// All that the animals and the films do is saved on frames/figure_NAME.png, a picture every tenth of a
// second, for people to look at. A slip of the pen in their documents would only show as something that
// doesn't move.
TEST(Figures, PlayAllTheirAnimations) {
  if (!std::filesystem::exists(BINARY_DIR "/packs/dialogs.pack")) GTEST_SKIP() << "the content is not built";
  constexpr int WIDTH = 400, HEIGHT = 300, ANIMAL_WIDTH = 220;
  ScreenRun run(WIDTH, HEIGHT);
  run.addPacks({"ingame", "dialogs"});
  auto& stage = *Framework::stageStarling();
  stage.addChild(std::make_shared<Quad>(stage.width(), stage.height(), 0x5B4A9E));

  for (const std::string name : {"cat", "pig", "lion", "tutorial_vip", "tutorial_battery"}) {
    const auto figure =
        Figure::make(name, SBuilder::uiBuilder(), Run::get<SBuilder>(),
                     [&](const std::string& problem) { ADD_FAILURE() << name << ": " << problem; });
    ASSERT_TRUE(figure);
    const bool isFilm = name.starts_with("tutorial");
    figure->setScale(stage.height() / (isFilm ? 380 : 345));
    figure->setPosition(stage.width() / 2, stage.height() * (isFilm ? 0.5 : 0.93));
    stage.addChild(figure);

    // Films keep the whole 400 by 300 picture, ten to a row. Animals are cut to the middle 220
    // pixels, from x = 90, and halved, so sixteen fit in a row.
    FrameSheet sheet(isFilm ? 10 : 16);
    const Value document = Framework::assetManager().getObject(name);
    // The set holds views of the names, not copies, so document has to outlive it.
    std::set<std::string_view> layers;  // that only run beside others
    for (const Value& layer : document["always"].items())
      layers.insert(layer.text());
    for (const auto& [animation, source] : document["animations"].entries()) {
      if (layers.contains(animation)) continue;
      figure->play(animation);
      // Both ends count: a length of 1 gives eleven pictures, the first after three turns and the
      // last just past the end.
      for (int frame = 0; frame <= source["length"].toNumber() * 10; ++frame) {
        run.turns(3);
        const Bitmap picture = run.device->renderer().readPixels();
        sheet.add(
            isFilm ? picture
                   : FrameSheet::cut(picture, (WIDTH - ANIMAL_WIDTH) / 2, 0, ANIMAL_WIDTH, HEIGHT).halved());
      }
    }
    // Otherwise this figure would still stand in the pictures of the next one.
    stage.removeChild(*figure, true);
    std::filesystem::create_directories(BINARY_DIR "/frames");
    EXPECT_TRUE(sheet.print().savePng(BINARY_DIR "/frames/figure_" + name + ".png"));
  }
}

TEST(Characters, KnowTheirReactions) {
  const std::string sounds = BINARY_DIR "/sounds/sounds_sound/";
  if (!std::filesystem::exists(sounds)) GTEST_SKIP() << "the content is not built";
  for (const std::string name : {"cat", "pig", "lion"}) {
    const Value document =
        Json::parse(Folder(SOURCE_DIR "/content/figures").read(name + ".json").value_or(""));
    // An empty document would pass the loops below without a single check; this count stops that.
    EXPECT_GE(document["reactions"].size(), 10u);
    for (const auto& [reaction, act] : document["reactions"].entries()) {
      SCOPED_TRACE(name + ": " + reaction);
      for (const auto list : {"play", "then"})
        for (const Value& animation : act[list].items())
          EXPECT_TRUE(document["animations"].has(animation.text())) << animation.text();
      // Sounds are named without folder or ending, so a sound "x" needs x.mp3 in the built folder.
      for (const Value& sound : act["sounds"].items())
        EXPECT_TRUE(std::filesystem::exists(sounds + sound.toText() + ".mp3")) << sound.text();
    }
  }
}

}  // namespace
}  // namespace ravelo
