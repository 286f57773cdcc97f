#include <benchmark/benchmark.h>

#include <fstream>
#include <sstream>

#include "base/Json.h"
#include "platform/display/Container.h"
#include "platform/graphics/CountingRenderer.h"
#include "platform/layout/LayoutBuilder.h"
#include "platform/text/Fonts.h"
#include "platform/text/TextField.h"

// What a dialog costs each time it is shown, and a number that changes with every frame.

namespace ravelo {
namespace {

std::string readLayout(const std::string& name) {
  std::ostringstream content;
  content << std::ifstream(SOURCE_DIR "/content/layouts/" + name + ".json").rdbuf();
  return content.str();
}

class Pictures : public LayoutMediator {
 public:
  explicit Pictures(Renderer& renderer)
      : _picture(std::make_shared<Texture>(renderer.createTexture({200, 200}), 2)),
        _styles(Json::parse(readLayout("styles"))) {}
  std::shared_ptr<const Texture> getTexture(std::string_view) override { return _picture; }
  std::vector<std::shared_ptr<const Texture>> getTextures(std::string_view) override {
    return {_picture, _picture};
  }
  std::shared_ptr<const pugi::xml_document> getXml(std::string_view) override { return nullptr; }
  Value getObject(std::string_view) override { return _styles; }

 private:
  std::shared_ptr<const Texture> _picture;
  Value _styles;
};

void buildPage(benchmark::State& state) {
  CountingRenderer renderer;
  Fonts fonts(renderer, FONT_DIR);
  Pictures pictures(renderer);
  LayoutBuilder builder(fonts, pictures);
  const Value document = Json::parse(readLayout("specimen"));
  for (auto _ : state)
    benchmark::DoNotOptimize(builder.build(document, "specimen"));
}
BENCHMARK(buildPage)->Unit(benchmark::kMicrosecond);

void drawCounter(benchmark::State& state) {
  CountingRenderer renderer;
  Fonts fonts(renderer, FONT_DIR);
  TextFormat format;
  format.font = "Enter Sansman";
  format.outline = 3;
  TextField field(fonts, 200, 60, "", format);
  int score = 10000;
  for (auto _ : state) {
    field.setText(std::to_string(++score));
    renderer.beginFrame(1280, 720);
    field.draw(renderer, renderer.frameState());
    renderer.endFrame();
  }
}
BENCHMARK(drawCounter)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace ravelo
