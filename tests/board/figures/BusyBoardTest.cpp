#include <gtest/gtest.h>

#include <algorithm>
#include <cstddef>

#include "board/figures/BusyBoard.h"
#include "platform/graphics/Renderer.h"
#include "ui/UiTest.h"

namespace ravelo {
namespace {

constexpr int DRAW_CALLS = 20;
constexpr std::size_t TEXTURE_BYTES = 96 << 20;

class BusyBoardTest : public UiTest {};

// With all pictures that a level needs.
TEST_F(BusyBoardTest, IsDrawnInFewCallsWithLittleMemory) {
  for (const auto name : {"packs/ingame.pack", "packs/dialogs.pack"}) {
    const auto pack = Folder(BINARY_DIR).read(name);
    ASSERT_TRUE(pack);
    ASSERT_EQ(Framework::assetManager().addPack(*pack), "");
  }
  BusyBoard board(*device);
  int mostQuads = 0;
  for (int turn = 0; turn < 60; ++turn) {
    board.turn();
    const Renderer::Statistics frame = device->renderer().statistics();
    ASSERT_LE(frame.drawCalls, DRAW_CALLS);
    ASSERT_LE(frame.textureBytes, TEXTURE_BYTES);
    mostQuads = std::max(mostQuads, frame.quads);
  }
  EXPECT_GT(mostQuads, 81 + 81 + 40 + 30);
}

}  // namespace
}  // namespace ravelo
