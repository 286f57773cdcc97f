#include <gtest/gtest.h>

#include <algorithm>

#include "board/figures/BusyBoard.h"
#include "platform/graphics/Renderer.h"
#include "ui/UiTest.h"

namespace ravelo {
namespace {

class BusyBoardTest : public UiTest {};

TEST_F(BusyBoardTest, NeedsFewDrawCalls) {
  const auto pack = Folder(BINARY_DIR).read("packs/ingame.pack");
  ASSERT_TRUE(pack);
  ASSERT_EQ(Framework::assetManager().addPack(*pack), "");

  BusyBoard board(*device);
  int mostQuads = 0;
  for (int turn = 0; turn < 60; ++turn) {
    board.turn();
    const Renderer::Statistics frame = device->renderer().statistics();
    ASSERT_LE(frame.drawCalls, 20);
    mostQuads = std::max(mostQuads, frame.quads);
  }
  EXPECT_GT(mostQuads, 81 + 81 + 40 + 30);
}

}  // namespace
}  // namespace ravelo
