#pragma once

#include "platform/display/Container.h"

namespace ravelo {

// How far one sees over the board, in its pixels: from one rectangle to the edge of the other all fades out.
struct BoardSight {
  Rectangle solid, edge;
};

// A layer of the board.
class FadingLayer : public Container {
 public:
  void setSight(const BoardSight& sight);
  void draw(Renderer& renderer, const DrawState& state) override;

 private:
  Rectangle _solid;
};

}  // namespace ravelo
