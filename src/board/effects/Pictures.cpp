#include "board/effects/Pictures.h"

#include "engine/core/Framework.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Container.h"
#include "platform/display/Layer.h"
#include "platform/graphics/Renderer.h"

namespace ravelo {

namespace {

class Light : public Image {
 public:
  using Image::Image;
  void draw(Renderer& renderer, const DrawState& state) override {
    DrawState own = state;
    own.blend = BlendMode::ADD;
    Image::draw(renderer, own);
  }
};

template <class Picture>
std::shared_ptr<Image> putNew(Container& layer, std::string_view texture, Point center) {
  const auto image = layer.addChild(std::make_shared<Picture>(Framework::assetManager().getTexture(texture)));
  image->alignPivot();
  image->setPosition(center.x, center.y);
  image->setTouchable(false);
  return image;
}

}  // namespace

FrameClock& Pictures::frames() {
  return Framework::fStarling()->clock();
}

std::shared_ptr<Image> Pictures::put(Container& layer, std::string_view texture, Point center) {
  return putNew<Image>(layer, texture, center);
}

std::shared_ptr<Image> Pictures::putLight(Container& layer, std::string_view texture, Point center) {
  return putNew<Light>(layer, texture, center);
}

}  // namespace ravelo
