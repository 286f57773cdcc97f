#include <gtest/gtest.h>

#include <string>

#include "engine/core/CommonVariables.h"
#include "engine/events/ApplicationEventType.h"
#include "engine/level/GameModelConfig.h"
#include "engine/level/Userlevels.h"
#include "engine/player/FwUser.h"
#include "engine/setup/GameData.h"
#include "engine/start/Message.h"
#include "match3/actions/ActionAnimator.h"
#include "match3/board/FieldModel.h"
#include "match3/bots/BotGame.h"
#include "match3/hints/DropsMoveHelper.h"
#include "match3/level/LevelInfo.h"
#include "match3/modes/GameModeBase.h"
#include "match3/objects/SpecElementVO.h"
#include "match3/random/SeededRand.h"
#include "match3/turn/EndGameController.h"
#include "match3/turn/Match3Logic.h"
#include "platform/assets/Pack.h"
#include "platform/display/Layer.h"
#include "platform/display/Stage.h"
#include "platform/graphics/Bitmap.h"
#include "platform/graphics/Renderer.h"
#include "screens/game/AnimationsPrimaryStarling.h"
#include "screens/game/GameField.h"
#include "screens/game/GoalDialogs.h"
#include "ui/UiTest.h"
#include "ui/sound/SoundManager.h"

namespace ravelo {
namespace {

// The whole game screen with a player in front of it, who does not wait for the end of anything.
class LevelsOnScreen : public UiTest, public Lifetime, public testing::WithParamInterface<int> {
 protected:
  LevelsOnScreen() {
    GameData::init();
    CommonVariables::initializeVariables();
    Message::setDialogs([](const auto&, const auto& onOk, const auto&) {
      Framework::fStarling()->clock().delayCall(1, onOk);
      return true;
    });
    AnimationsPrimaryStarling::getInstance().show();
    Framework::addEventListener(ApplicationEventType::LOCK_GAME_FIELD_GUI,
                                listener([this](const Event& event) { _isOpen = !event.data.toFlag(); }));
  }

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

  void begin(int level) {
    _isOpen = isOver = false;
    GameModelConfig::strongRandomSeed() = 1 + random.nextInt(1000);
    Framework::user().setLastLevel(level);
    GameField::getInstance().show();
    const auto info = Userlevels::getLevelInfo(level);
    ASSERT_TRUE(info && GameField::getInstance().startGame(*info, [this] { isOver = true; }));
    ASSERT_TRUE(GameModelConfig::isLoaded());
  }
  // False when it does not open within a minute of the player's time.
  bool waitForBoard() {
    for (int turn = 0; !_isOpen && !isOver; ++turn) {
      if (turn > 60 * Device::FRAMES_PER_SECOND) return false;
      if (turn % 30 == 0) MenuLevelInfoSB::getInstance().onCloseClicked();
      turns(1);
    }
    return true;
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
  static bool isPlaying() { return !GameModelConfig::logic()->animator().isEmptyAnimations(); }
  // None when the level is over.
  bool play() {
    Match3Logic& level = *GameModelConfig::logic();
    const auto move = level.moveHelper().getBestPossibleMove();
    if (level.endGame().isGameFinished() || !move) return false;
    level.makeSwap(*level.field().getItem(move->moveFrom.x, move->moveFrom.y),
                   *level.field().getItem(move->moveTo.x, move->moveTo.y));
    return true;
  }

  SeededRand random{static_cast<std::uint32_t>(GetParam())};
  bool isOver = false;

 private:
  bool _isOpen = false;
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
    ASSERT_NO_FATAL_FAILURE(begin(level));
    if (time % 8 != 0) {
      ASSERT_TRUE(waitForBoard());
      ASSERT_NO_FATAL_FAILURE(expectOwnBoard(level));
      if (time % 3 != 0) GameModelConfig::logic()->addSpecItems(SPECIALS);
      if (time % 5 == 0) GameModelConfig::logic()->endGame().endGame(EndGameType::WIN);
    }
    for (auto turn = random.nextInt(200); turn > 0; --turn) {
      if (time % 8 != 0 && !isPlaying()) play();
      turns(1);
    }
    cascades += isPlaying();
    GameField::getInstance().hide();
    ASSERT_FALSE(GameModelConfig::isLoaded());
    turns(static_cast<int>(random.nextInt(3)));
  }
  turns(60);
  EXPECT_EQ(Framework::stageStarling()->childCount(), nodes);
  EXPECT_GT(cascades, TIMES / 2);

  // At last the whole game is closed.
  ASSERT_NO_FATAL_FAILURE(begin(GetParam()));
  turns(static_cast<int>(random.nextInt(300)));
}

INSTANTIATE_TEST_SUITE_P(, ClosedLevels, testing::Range(1, 21));

class LevelsWithoutArt : public LevelsOnScreen {};

// All pictures and sounds are missing, or half of them, and some sounds are damaged.
TEST_P(LevelsWithoutArt, ArePlayedToTheEnd) {
  addContent(GetParam() % 2 ? 50 : 0);
  ASSERT_NO_FATAL_FAILURE(begin(GetParam()));
  ASSERT_TRUE(waitForBoard());
  for (int quiet = 0; !isOver && quiet < 60 * Device::FRAMES_PER_SECOND; ++quiet) {
    if (isPlaying() || play()) quiet = 0;
    turns(1);
  }
  EXPECT_TRUE(isOver);
}

INSTANTIATE_TEST_SUITE_P(, LevelsWithoutArt, testing::Range(1, 21));

}  // namespace
}  // namespace ravelo
