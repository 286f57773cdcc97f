/*
 * Makes textures that hold no pixels, only a size and a number of bytes, which the base class
 * receives together with the shared counter _textureBytes.
 */
#include "platform/graphics/CountingRenderer.h"

namespace ravelo {
namespace {

class CountedSource : public TextureSource {
 public:
  CountedSource(int width, int height, std::size_t bytes, std::shared_ptr<std::size_t> counter)
      : TextureSource(width, height, bytes, std::move(counter)) {}
  void update(const Bitmap&, int, int) override {}
};

}  // namespace

std::shared_ptr<TextureSource> CountingRenderer::createTexture(const Bitmap& bitmap, Detail detail, Again) {
  const int width = bitmap.width(), height = bitmap.height();
  return std::make_shared<CountedSource>(width, height, bytesOf(width, height, detail), _textureBytes);
}

std::shared_ptr<TextureSource> CountingRenderer::createTarget(int width, int height) {
  // ONE_SIZE is also what GlRenderer takes for its targets, so both renderers count the same bytes
  // for them.
  const auto bytes = bytesOf(width, height, Detail::ONE_SIZE);
  return std::make_shared<CountedSource>(width, height, bytes, _textureBytes);
}

}  // namespace ravelo
