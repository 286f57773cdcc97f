#pragma once

#include "platform/graphics/Renderer.h"

namespace ravelo {

// Builds every batch and counts it, without a graphics device: for tests of the game's logic, bots and
// benchmarks.
class CountingRenderer : public Renderer {
 public:
  std::shared_ptr<TextureSource> createTexture(const Bitmap& bitmap) override;
  std::shared_ptr<TextureSource> createTarget(int width, int height) override;
  Bitmap readPixels() override { return {}; }

 protected:
  void submit(const Pass&, const Batch*, std::size_t, const Vertex*, std::size_t) override {}
};

}  // namespace ravelo
