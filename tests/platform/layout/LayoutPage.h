/*
 * Shows layout documents in an offscreen window and gives back the drawn pixels, as a base for
 * tests that look at real pictures. The page is the builder's mediator and passes requests for
 * textures, XML and objects on to its asset manager. A document goes from its file through the
 * builder onto the stage, and a frame then updates the layer, draws it and reads the pixels.
 * Errors from building are gathered in a public list for the test to judge.
 */
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>
#include <vector>

#include "Folders.h"
#include "base/Json.h"
#include "embedded/toplayer.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Layer.h"
#include "platform/display/Stage.h"
#include "platform/files/Files.h"
#include "platform/graphics/Renderer.h"
#include "platform/graphics/Window.h"
#include "platform/layout/LayoutBuilder.h"
#include "platform/loop/Notices.h"
#include "platform/loop/Worker.h"
#include "platform/text/Fonts.h"

namespace ravelo {

// Reads the bytes unchanged. A file that cannot be opened gives an empty string, not an exception.
inline std::string readFile(const std::filesystem::path& path) {
  std::ostringstream content;
  content << std::ifstream(path, std::ios::binary).rdbuf();
  return content.str();
}

// The words of one language.
class Words : public LayoutLocalization {
 public:
  explicit Words(std::string language)
      : _language(std::move(language)),
        _tokens(Json::parse(readFile(inProject("content/texts/" + _language + ".json")))["tokens"]) {}
  std::string getLocalizedText(std::string_view key) override {
    return _tokens.has(key) ? _tokens[key].toText() : std::string(key);
  }
  std::string locale() const override { return _language; }

 private:
  // Must stay above the tokens: the path of their file is put together from this member, as the
  // constructor's argument has been moved from by then.
  std::string _language;
  Value _tokens;
};

// A scene of 1280 x 720 units in a window of any size, without a display. It has the pictures of the top
// layer.
class LayoutPage : public LayoutMediator {
 public:
  LayoutPage(int width, int height) : window(open(width, height)) {
    EXPECT_EQ(assets.addPack(embedded::toplayer), "");
    // Documents get this sheet by its name through getObject, so it has to be there before the
    // first is shown.
    assets.addAsset("styles", Json::parse(readFile(LAYOUTS / "styles.json")));
    builder.setErrorHandler([this](const std::string& message) { errors.push_back(message); });
    builder.setLocalization(std::make_shared<Words>("en"));
    // The smaller ratio lets the whole scene fit: 1000 x 720 gives 0.78125 and an area of 1000 x
    // 562.5. It starts at the corner, so tests get from units to pixels by multiplying alone.
    const double scale = std::min(width / 1280.0, height / 720.0);
    layer.fit({0, 0, 1280 * scale, 720 * scale}, 1280, 720);
  }

  // Each call adds to the stage and takes nothing off it. If no root could be built, the result is
  // null and the stage stays as it was.
  std::shared_ptr<Container> show(std::string_view document) {
    auto root = builder.build(Json::parse(readFile(LAYOUTS / (std::string(document) + ".json"))), document);
    if (root) layer.stage().addChild(root);
    return root;
  }
  Bitmap drawFrame() {
    layer.enterFrame(1 / 30.0);
    window->beginFrame();
    layer.draw(window->renderer());
    window->endFrame();
    return window->renderer().readPixels();
  }
  // What stands still is fitted to the pixels, from its second frame on.
  Bitmap draw() {
    drawFrame();
    return drawFrame();
  }

  std::shared_ptr<const Texture> getTexture(std::string_view name) override {
    return assets.getTexture(name);
  }
  std::vector<std::shared_ptr<const Texture>> getTextures(std::string_view prefix) override {
    return assets.getTextures(prefix);
  }
  std::shared_ptr<const pugi::xml_document> getXml(std::string_view name) override {
    return assets.getXml(name);
  }
  Value getObject(std::string_view name) override { return assets.getObject(name); }

  static inline const std::filesystem::path LAYOUTS = inProject("content/layouts");

  // The order of these members matters: the assets and fonts take the window's renderer, the
  // worker takes the notices, and the assets take the worker and files.
  std::unique_ptr<Window> window;
  Notices notices;
  Worker worker{notices};
  Files files = Files::below(inBuild());
  AssetManager assets{window->renderer(), worker, files};
  Fonts fonts{window->renderer(), FONT_DIR};
  LayoutBuilder builder{fonts, *this};
  Layer layer;
  std::vector<std::string> errors;

 private:
  static std::unique_ptr<Window> open(int width, int height) {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    Window::Options options;
    options.width = width;
    options.height = height;
    std::string error;
    auto opened = Window::open(options, &error);
    // Throws because the members after the window use it straight away and could not be made from
    // a null pointer.
    if (!opened) throw std::runtime_error(error);
    return opened;
  }
};

}  // namespace ravelo
