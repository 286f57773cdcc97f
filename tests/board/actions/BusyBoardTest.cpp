#include <gtest/gtest.h>

#include <array>

#include "board/actions/AnimatedGame.h"
#include "platform/graphics/Renderer.h"
#include "ui/UiTest.h"

namespace ravelo {
namespace {

class BusyBoard : public UiTest {};

// 81 drops, blockers on every second one, and thirty effects at once.
TEST_F(BusyBoard, NeedsFewDrawCalls) {
  const auto pack = Folder(BINARY_DIR).read("packs/ingame.pack");
  ASSERT_TRUE(pack);
  ASSERT_EQ(Framework::assetManager().addPack(*pack), "");

  AnimatedGame screen(*device, std::vector<std::string_view>(9, "........."));
  constexpr std::array BLOCKERS{ObjectType::ICE_1,   ObjectType::ANTI_MOVE, ObjectType::VINE_1,
                                ObjectType::CLOUD_3, ObjectType::SAND_2,    ObjectType::ICE_BLOCK_4};
  for (int cell = 0; cell < 81; cell += 2)
    screen.game.put(cell % 9, cell / 9, BLOCKERS[static_cast<std::size_t>(cell / 2) % BLOCKERS.size()]);
  screen.start();
  BoardEffects& effects = screen.views.effects();
  int mostQuads = 0;
  for (int turn = 0; turn < 60; ++turn) {
    if (turn % 10 == 0)
      for (int i = 0; i < 30; ++i) {
        const FieldCoord cell{i * 7 % 9, i * 5 % 9};
        if (i % 5 == 0) effects.stripeSplash(cell, i % 2 == 0, ItemColor::GREEN);
        if (i % 5 == 1) effects.flyPaint(cell, {4, 4}, ItemColor::RED, 1, 1, nullptr);
        if (i % 5 == 2) screen.views.floatingWords().score(100 * i, ItemColor::CYAN, centerOf(cell));
        if (i % 5 > 2) effects.show(static_cast<BoardEffect>(i % 8), cell);
      }
    turns(1);
    const Renderer::Statistics frame = device->renderer().statistics();
    ASSERT_LE(frame.drawCalls, 20);
    mostQuads = std::max(mostQuads, frame.quads);
  }
  EXPECT_GT(mostQuads, 81 + 81 + 40 + 30);
}

}  // namespace
}  // namespace ravelo
