#include <cstdint>

#include "base/Json.h"
#include "platform/display/Layer.h"
#include "platform/display/Stage.h"
#include "platform/graphics/CountingRenderer.h"
#include "platform/layout/LayoutBuilder.h"
#include "platform/text/Fonts.h"

using namespace ravelo;

namespace {

class Pictures : public LayoutMediator {
 public:
  explicit Pictures(Renderer& renderer)
      : _picture(std::make_shared<Texture>(renderer.createTexture({64, 64}), 2)) {}
  std::shared_ptr<const Texture> getTexture(std::string_view name) override {
    return name.empty() ? nullptr : _picture;
  }
  std::vector<std::shared_ptr<const Texture>> getTextures(std::string_view prefix) override {
    return {prefix.size() % 4, _picture};
  }
  std::shared_ptr<const pugi::xml_document> getXml(std::string_view) override { return nullptr; }
  Value getObject(std::string_view) override { return {}; }

 private:
  std::shared_ptr<const Texture> _picture;
};

}  // namespace

// Any document builds, shows, moves and goes, however wrong it is.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static CountingRenderer renderer;
  static Fonts fonts(renderer, FONT_DIR);
  static Pictures pictures(renderer);

  LayoutBuilder builder(fonts, pictures);
  builder.setErrorHandler([](const std::string&) {});
  const auto root = builder.build(Json::parse({reinterpret_cast<const char*>(data), size}), "fuzzed");
  if (!root) return 0;
  Layer layer;
  layer.fit({0, 0, 1280, 720}, 1280, 720);
  layer.stage().addChild(root);
  for (int frame = 0; frame < 2; ++frame) {
    layer.enterFrame(0.03);
    layer.clock().advanceTime(0.03);
    renderer.beginFrame(1280, 720);
    layer.draw(renderer);
    renderer.endFrame();
  }
  root->dispose();
  layer.freeRemoved();
  return 0;
}
