#include "board/effects/Pictures.h"

#include <cmath>
#include <numbers>

#include "engine/core/Framework.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Container.h"
#include "platform/graphics/Renderer.h"
#include "platform/time/FrameClock.h"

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

std::shared_ptr<Image> Pictures::put(Container& layer, std::string_view texture, Point center) {
  return putNew<Image>(layer, texture, center);
}

std::shared_ptr<Image> Pictures::putLight(Container& layer, std::string_view texture, Point center) {
  return putNew<Light>(layer, texture, center);
}

void Pictures::sparkle(Container& layer, Point center) {
  constexpr int COUNT = 12;
  constexpr double SECONDS = 0.7, NEAR = 46, FAR = 70;
  for (int i = 0; i < COUNT; ++i) {
    const double angle = 2 * std::numbers::pi * i / COUNT, way = i % 2 ? NEAR : FAR;
    const auto spark = putLight(layer, "simple_star_12", center);
    frames()
        .tween(*spark, SECONDS, Ease::OUT)
        ->to(Property::X, center.x + way * std::cos(angle))
        .to(Property::Y, center.y + way * std::sin(angle))
        .from(Property::SCALE, 0.6, 0.1)
        .ownedBy(*spark)
        .onComplete([&node = *spark] { node.removeFromParent(true); });
  }
}

}  // namespace ravelo
