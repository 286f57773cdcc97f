#include "engine/start/StartLayouts.h"

#include <stdexcept>
#include <string>
#include <vector>

#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/log/Debug.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Container.h"
#include "platform/layout/LayoutBuilder.h"

namespace ravelo {

namespace {

class Builder : public LayoutMediator {
 public:
  Builder() : _builder(Framework::fonts(), *this) {
    _builder.setErrorHandler([](const std::string& message) { Debug::error(message); });
  }

  std::shared_ptr<Container> build(std::string_view name) {
    auto root = _builder.build(_builder.parse(getObject(name), name));
    if (!root) throw std::logic_error("StartLayouts: no document " + std::string(name));
    return root;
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
  LayoutBuilder _builder;
};

}  // namespace

std::shared_ptr<Container> StartLayouts::build(std::string_view name) {
  return Run::get<Builder>().build(name);
}

}  // namespace ravelo
