#include <gtest/gtest.h>

#include <array>
#include <functional>
#include <string>

#include "board/actions/AnimatedGame.h"
#include "board/actions/FrameSheet.h"
#include "board/effects/FireFly.h"
#include "board/effects/ParticleFactory.h"
#include "engine/core/Framework.h"
#include "platform/time/FrameClock.h"
#include "ui/ScreenRun.h"

namespace ravelo {
namespace {

constexpr FieldCoord MIDDLE{3, 3};

// One effect over the middle of a board.
struct Show {
  std::string name;
  void (*start)(BoardEffects& effects, const BoardEffects::Callback& onEnd);
  bool tellsEnd = true;
};

template <BoardEffect effect>
void show(BoardEffects& effects, const BoardEffects::Callback& onEnd) {
  effects.show(effect, MIDDLE, {.seconds = effect == BoardEffect::GLOW ? 0.25 : 0, .onEnd = onEnd});
}

template <ParticleKind kind>
void burst(BoardEffects& effects, const BoardEffects::Callback&) {
  ParticleFactory::start(kind, effects.layer(), centerOf(MIDDLE));
}

const Show SHOWS[] = {
    {"bomb", show<BoardEffect::BOMB_BLOW>},
    {"big_bomb",
     [](BoardEffects& effects, const BoardEffects::Callback& onEnd) {
       effects.show(BoardEffect::BOMB_BLOW, MIDDLE, {.scale = 2, .onEnd = onEnd});
     }},
    {"tile_crack", show<BoardEffect::TILE_CRACK>},
    {"musical_explosion", show<BoardEffect::MUSICAL_EXPLOSION>},
    {"color_bomb_activate", show<BoardEffect::COLOR_BOMB_ACTIVATE>},
    {"color_bomb_destroy", show<BoardEffect::COLOR_BOMB_DESTROY>},
    {"paint_activate", show<BoardEffect::PAINT_ACTIVATE>},
    {"paint_destroy", show<BoardEffect::PAINT_DESTROY>},
    {"paint_transform_item", show<BoardEffect::PAINT_TRANSFORM_ITEM>},
    {"glow", show<BoardEffect::GLOW>},
    {"blue_glow", show<BoardEffect::BLUE_GLOW>},
    {"booster_pick_wave", show<BoardEffect::BOOSTER_PICK_WAVE>},
    {"stripe",
     [](BoardEffects& effects, const BoardEffects::Callback&) {
       effects.stripeSplash(MIDDLE, false, ItemColor::PURPLE);
     },
     false},
    {"blow_wave",
     [](BoardEffects& effects, const BoardEffects::Callback&) { effects.radiusBlowWave(MIDDLE, 3); }, false},
    {"lightning_strike",
     [](BoardEffects& effects, const BoardEffects::Callback&) {
       for (const FieldCoord cell : {FieldCoord{1, 1}, {3, 1}, {5, 2}, {4, 5}, {1, 4}, MIDDLE})
         effects.lightningStrike(cell, MIDDLE);
     },
     false},
    {"lighting_line",
     [](BoardEffects& effects, const BoardEffects::Callback& onEnd) {
       effects.lightingLine({1, 1}, MIDDLE, nullptr, onEnd);
       effects.lightingLine({5, 3}, MIDDLE, nullptr, nullptr);
     }},
    {"paint_star",
     [](BoardEffects& effects, const BoardEffects::Callback& onEnd) {
       effects.flyPaint({1, 5}, {5, 1}, ItemColor::GREEN, 1, 0.6, onEnd);
     }},
    {"fire_fly",
     [](BoardEffects& effects, const BoardEffects::Callback&) {
       const auto fly = effects.fireFly({.id = 1, .from = {1, 5}, .color = ItemColor::CYAN});
       fly->setTargetFly(centerOf({5, 2}));
       fly->flyTo(centerOf({5, 2}), 1.5);
       frames().delayCall(1.5, fly->alive([&effects] { effects.removeFireFly(1); }));
     },
     false},
    {"fire_flies_called_back",
     [](BoardEffects& effects, const BoardEffects::Callback&) {
       for (const int id : {1, 2, 3})
         effects.fireFly({.id = id, .from = {id, 5}, .color = ItemColor::RED})
             ->setTargetFly(centerOf(MIDDLE));
       effects.fireFly({.id = 3, .from = MIDDLE})->stop();
       frames().delayCall(0.5, effects.alive([&effects] { effects.removeAllFireFlies(); }));
     },
     false},
    {"rope_destroy", burst<ParticleKind::ROPE_DESTROY>, false},
    {"tile_destroy_1", burst<ParticleKind::TILE_DESTROY_1>, false},
    {"tile_destroy_2", burst<ParticleKind::TILE_DESTROY_2>, false},
    {"bubbles_spawn", burst<ParticleKind::BUBBLES_SPAWN>, false},
};

void PrintTo(const Show& show, std::ostream* stream) {
  *stream << show.name;
}

class Effects : public testing::TestWithParam<Show> {
 protected:
  bool isClear() const {
    for (const auto& layer : screen.views.fieldContainer().air().children())
      if (static_cast<const Container&>(*layer).childCount() > 0) return false;
    return screen.views.field().getLayerByZOrder(FieldView::GLOW_LAYER).childCount() == 0;
  }
  // All are short.
  void playToEnd(const std::function<void()>& look = [] {}) {
    GetParam().start(screen.views.effects(), [this] { ++ends; });
    EXPECT_FALSE(isClear());
    for (int turn = 0; !isClear() && turn < 4 * Device::FRAMES_PER_SECOND; ++turn) {
      look();
      run.turns(1);
    }
    EXPECT_TRUE(isClear()) << "It stays on the board.";
    EXPECT_EQ(ends, GetParam().tellsEnd ? 1 : 0);
  }

  ScreenRun run;
  AnimatedGame screen{*run.device,
                      {"CYOGRPC", "OGRPCYO", "RPCYOGR", "CYOGRPC", "OGRPCYO", "RPCYOGR", "CYOGRPC"}};
  int ends = 0;
};

// Every second frame is saved on frames/effect_NAME.png in the build folder, for people to look at.
TEST_P(Effects, PlayAndGo) {
  ASSERT_EQ(Framework::assetManager().addPack(Folder(BINARY_DIR).read("packs/ingame.pack").value_or("")), "");
  screen.start();
  run.turns(1);

  FrameSheet sheet(8);
  int frame = 0;
  playToEnd([&] {
    if (frame++ % 2 == 0 && frame < 64)
      sheet.add(FrameSheet::cut(run.device->renderer().readPixels(), AnimatedGame::BOARD_X + 32,
                                AnimatedGame::BOARD_Y + 32, 384, 384));
  });
  std::filesystem::create_directories(BINARY_DIR "/frames");
  EXPECT_TRUE(sheet.print().savePng(BINARY_DIR "/frames/effect_" + GetParam().name + ".png"));
}

TEST_P(Effects, EndWithoutTheirPictures) {
  screen.start();
  playToEnd();
}

// A closed level hears nothing more of them.
TEST_P(Effects, AreSilentOnceTheLevelIsClosed) {
  screen.start();
  GetParam().start(screen.views.effects(), [this] { ++ends; });
  screen.close();
  run.seconds(3);
  EXPECT_EQ(ends, 0);
}

INSTANTIATE_TEST_SUITE_P(, Effects, testing::ValuesIn(SHOWS),
                         [](const auto& show) { return show.param.name; });

}  // namespace
}  // namespace ravelo
