#include "platform/graphics/CountingRenderer.h"

namespace ravelo {
namespace {

class CountedSource : public TextureSource {
 public:
  CountedSource(int width, int height, std::shared_ptr<std::size_t> counter)
      : TextureSource(width, height, std::size_t(width) * height * 4, std::move(counter)) {}
  void update(const Bitmap&, int, int) override {}
};

}  // namespace

std::shared_ptr<TextureSource> CountingRenderer::createTexture(const Bitmap& bitmap, Detail) {
  return createTarget(bitmap.width(), bitmap.height());
}

std::shared_ptr<TextureSource> CountingRenderer::createTarget(int width, int height) {
  return std::make_shared<CountedSource>(width, height, _textureBytes);
}

}  // namespace ravelo
