#include <gtest/gtest.h>

#include <cstdint>
#include <memory>
#include <string>

#include "match3/bots/BotGame.h"
#include "match3/modes/GameModeBase.h"
#include "match3/objects/SpecElementVO.h"
#include "match3/random/SeededRand.h"
#include "platform/assets/AssetManager.h"
#include "platform/assets/Pack.h"
#include "platform/display/Stage.h"
#include "platform/graphics/Bitmap.h"
#include "platform/graphics/Renderer.h"
#include "platform/graphics/Texture.h"
#include "screens/ScreenPlayer.h"
#include "ui/UiTest.h"
#include "ui/sound/SoundManager.h"

namespace ravelo {
namespace {

class LevelsOnScreen : public UiTest, public testing::WithParamInterface<int> {
 protected:
  // So many of a hundred pictures and sounds are there. Pictures have a name and a size, but nothing to see.
  void addContent(std::uint32_t percent) {
    const Folder built(BINARY_DIR "/sounds/sounds_sound"),
        sounds = device->files().installed.folder("sounds");
    for (const auto& name : built.list())
      if (random.nextInt(100) < percent)
        sounds.write("sounds_sound/" + name, random.nextInt(100) < percent ? *built.read(name) : "damaged");
    SoundManager::startSoundsPreloading();

    const auto source = device->renderer().createTexture(Bitmap(1, 1));
    for (const auto name : {"packs/ingame.pack", "packs/dialogs.pack"}) {
      const auto file = Folder(BINARY_DIR).read(name);
      std::string problem;
      const auto pack = Pack::read(file.value_or(""), problem);
      ASSERT_TRUE(pack) << problem;
      for (const auto& picture : pack->pictures)
        if (random.nextInt(100) < percent)
          Framework::assetManager().addAsset(
              picture.name,
              std::make_shared<const Texture>(
                  source, Rectangle{0, 0, double(picture.width), double(picture.height)}, picture.scale));
    }
  }

  // The board is the one that the level has where no other was played before it.
  static void expectOwnBoard(int level) {
    const BotGame alone(CommonVariables::Levels()[std::to_string(level)]["settings"],
                        GameModelConfig::strongRandomSeed());
    for (const CellModel& cell : alone.level().field().cells()) {
      const ItemModel* drop = GameModelConfig::field()->getItem(cell.x, cell.y);
      ASSERT_EQ(drop != nullptr, cell.item != nullptr) << cell.x << "x" << cell.y;
      if (!drop) continue;
      ASSERT_EQ(drop->type, cell.item->type) << cell.x << "x" << cell.y;
      ASSERT_EQ(drop->color, cell.item->color) << cell.x << "x" << cell.y;
    }
    ASSERT_EQ(GameModelConfig::gameMode()->score(), alone.level().gameMode().score());
  }

  ScreenPlayer player{*device};
  SeededRand random{static_cast<std::uint32_t>(GetParam())};
};

class ClosedLevels : public LevelsOnScreen {};

// Whatever is in the air when the player leaves, the next level begins as if nothing had been.
TEST_P(ClosedLevels, LeaveNothingBehind) {
  constexpr int TIMES = 25;
  constexpr SpecElementVO SPECIALS[] = {{ObjectType::FLY, 3},
                                        {ObjectType::COLOR_BOMB, 2},
                                        {ObjectType::BOMB, 3},
                                        {ObjectType::HORIZONTAL, 3},
                                        {ObjectType::PAINT, 2}};
  addContent(100);
  const int nodes = Framework::stageStarling()->childCount();
  int cascades = 0;
  for (int time = 0; time < TIMES; ++time) {
    const int level = (GetParam() + time * 7 - 1) % 20 + 1;
    GameModelConfig::strongRandomSeed() = 1 + random.nextInt(1000);
    ASSERT_TRUE(player.begin(level));
    if (time % 8 != 0) {  // the others are left before their first move
      ASSERT_TRUE(player.waitForBoard());
      ASSERT_NO_FATAL_FAILURE(expectOwnBoard(level));
      if (time % 3 != 0) GameModelConfig::logic()->addSpecItems(SPECIALS);
      if (time % 5 == 0) GameModelConfig::logic()->endGame().endGame(EndGameType::END_GAME_WIN);
    }
    for (auto turn = random.nextInt(200); turn > 0; --turn)
      player.playOn();
    cascades += player.isPlaying();
    GameField::getInstance().hide();
    ASSERT_FALSE(GameModelConfig::isLoaded());
    turns(static_cast<int>(random.nextInt(3)));
  }
  turns(60);
  EXPECT_EQ(Framework::stageStarling()->childCount(), nodes);
  EXPECT_GT(cascades, TIMES / 2);

  // At last the whole game is closed.
  ASSERT_TRUE(player.begin(GetParam()));
  turns(static_cast<int>(random.nextInt(300)));
}

INSTANTIATE_TEST_SUITE_P(, ClosedLevels, testing::Range(1, 21));

class LevelsWithoutArt : public LevelsOnScreen {};

// All pictures and sounds are missing, or half of them, and some sounds are damaged.
TEST_P(LevelsWithoutArt, ArePlayedToTheEnd) {
  addContent(GetParam() % 2 ? 50 : 0);
  ASSERT_TRUE(player.begin(GetParam()));
  ASSERT_TRUE(player.waitForBoard());
  for (int quiet = 0; !player.isOver() && quiet < 60 * Device::FRAMES_PER_SECOND; ++quiet) {
    player.playOn();
    if (player.isPlaying()) quiet = 0;
  }
  EXPECT_TRUE(player.isOver());
}

INSTANTIATE_TEST_SUITE_P(, LevelsWithoutArt, testing::Range(1, 21));

}  // namespace
}  // namespace ravelo
