#include "engine/start/StartLayouts.h"

#include <algorithm>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/log/Debug.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Container.h"
#include "platform/display/Quad.h"
#include "platform/display/Stage.h"
#include "platform/figures/Figure.h"
#include "platform/layout/LayoutBuilder.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

void report(const std::string& problem) {
  Debug::error(problem);
}

class Builder : public LayoutMediator {
 public:
  Builder() : _builder(Framework::fonts(), *this) { _builder.setErrorHandler(report); }

  std::shared_ptr<Container> build(std::string_view name) {
    return found(name, _builder.build(getObject(name), name));
  }
  std::shared_ptr<Figure> buildFigure(std::string_view name) {
    return found(name, Figure::make(name, _builder, *this, report));
  }

  std::shared_ptr<const Texture> getTexture(std::string_view name) override {
    return Framework::assetManager().getTexture(name);
  }
  std::vector<std::shared_ptr<const Texture>> getTextures(std::string_view prefix) override {
    return Framework::assetManager().getTextures(prefix);
  }
  std::shared_ptr<const pugi::xml_document> getXml(std::string_view name) override {
    return Framework::assetManager().getXml(name);
  }
  Value getObject(std::string_view name) override { return Framework::assetManager().getObject(name); }

 private:
  template <class Built>
  static std::shared_ptr<Built> found(std::string_view name, std::shared_ptr<Built> built) {
    if (!built) throw std::logic_error("StartLayouts: no document " + std::string(name));
    return built;
  }

  LayoutBuilder _builder;
};

void fit(Container& box) {
  constexpr double DRAWN_HEIGHT = 600, WIDEST = 0.96;  // of the window
  const double width = Run::device().width(), height = Run::device().height();
  if (width <= 0 || height <= 0) return;
  box.setScale(1);
  box.setScale(std::min(height / DRAWN_HEIGHT, width * WIDEST / box.width()));
  box.setPosition(width / 2, height / 2);
}

}  // namespace

std::shared_ptr<Container> StartLayouts::build(std::string_view name) {
  return Run::get<Builder>().build(name);
}
std::shared_ptr<Figure> StartLayouts::buildFigure(std::string_view name) {
  return Run::get<Builder>().buildFigure(name);
}

std::shared_ptr<Quad> StartLayouts::addShade(double alpha) {
  constexpr double ANY_WINDOW = 16384;
  auto shade = Framework::stage().addChild(std::make_shared<Quad>(ANY_WINDOW, ANY_WINDOW, 0x000000));
  shade->setAlpha(alpha);
  return shade;
}

void StartLayouts::addBox(std::shared_ptr<Container> box) {
  fit(*box);
  Run::device().addEventListener(Device::RESIZE, box->listener([&box = *box](const Event&) { fit(box); }));
  Framework::stage().addChild(std::move(box));
}

}  // namespace ravelo
