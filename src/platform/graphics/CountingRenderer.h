#pragma once

#include "platform/graphics/Renderer.h"

namespace ravelo {

// Builds every batch and counts it, without a graphics device: for tests and benchmarks.
class CountingRenderer : public Renderer {
 public:
  std::shared_ptr<TextureSource> createTexture(const Bitmap& bitmap, Detail detail = Detail::ANY_SIZE,
                                               Again again = {}) override;
  bool showsPictures() const override { return false; }
  std::shared_ptr<TextureSource> createTarget(int width, int height) override;

 protected:
  void submit(const Pass&) override {}
  Bitmap capture(const Pass&) override { return {}; }
};

}  // namespace ravelo
