#include "board/view/FadingLayer.h"

#include "platform/graphics/Renderer.h"

namespace ravelo {

void FadingLayer::setSight(const BoardSight& sight) {
  _solid = sight.solid;
  setClip(sight.edge);
}

void FadingLayer::draw(Renderer& renderer, const DrawState& state) {
  DrawState own = state;
  own.solid = state.matrix.boundsOf(_solid);
  Container::draw(renderer, own);
}

}  // namespace ravelo
