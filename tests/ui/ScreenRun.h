#pragma once

#include <SDL.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>

#include "../platform/device/Happens.h"
#include "Folders.h"
#include "base/Json.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/settings/Settings.h"
#include "platform/assets/AssetManager.h"
#include "platform/graphics/Bitmap.h"
#include "platform/graphics/Renderer.h"
#include "platform/graphics/Window.h"
#include "platform/loop/Device.h"

namespace ravelo {

// A run with a picture but without a display: frames can be looked at, by tests and by people. It finds the
// packs, typefaces and sounds that were built.
class ScreenRun {
 public:
  explicit ScreenRun(int width = 1280, int height = 720) {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    DeviceParts parts;
    parts.files = Files::below(inBuild("frames/device"));
    parts.files.installed = Folder(inBuild());
    parts.clock = std::make_unique<HandClock>();
    parts.identity = std::make_unique<SimulatorIdentity>();
    std::string problem;
    parts.window = Window::open({.title = "Ravelo", .width = width, .height = height}, &problem);
    if (!parts.window) throw std::runtime_error(problem);
    device = std::make_unique<Device>(std::move(parts));
    run = std::make_unique<Run>(*device);
    readTexts();
    Framework::initialize();
    turns(3);
  }

  static void addPacks(std::initializer_list<const char*> names) {
    for (const std::string name : names)
      ASSERT_EQ(
          Framework::assetManager().addPack(Folder(inBuild()).read("packs/" + name + ".pack").value_or("")),
          "");
  }

  void resize(int width, int height) const {
    device->window()->resize(width, height);
    device->resize(width, height);
  }
  // What a phone may do while the game is in the background.
  void loseGraphics() const {
    SDL_GL_DeleteContext(SDL_GL_GetCurrentContext());
    SDL_GL_CreateContext(device->window()->handle());
    SDL_Event event{};
    event.type = SDL_RENDER_DEVICE_RESET;
    SDL_PushEvent(&event);
  }
  void turns(int count) {
    while (count-- > 0)
      device->turn();
  }
  void seconds(double time) { turns(static_cast<int>(time * Device::FRAMES_PER_SECOND + 0.5)); }
  template <class Condition>
  bool happens(Condition condition) {
    return ravelo::happens(*device, condition);
  }

  // The frame as it is, also saved as frames/NAME.png in the build folder.
  Bitmap look(std::string_view name) const {
    std::filesystem::create_directories(inBuild("frames"));
    auto frame = device->renderer().readPixels();
    EXPECT_TRUE(frame.savePng(inBuild("frames/").append(name) + ".png"));
    return frame;
  }

  // Pixels in the colour that takes the place of missing pictures.
  static int countMissing(const Bitmap& frame) {
    constexpr Color MISSING = 0xFF00FF;
    int count = 0;
    for (int y = 0; y < frame.height(); ++y)
      for (int x = 0; x < frame.width(); ++x)
        count += frame.colorAt(x, y) == MISSING;
    return count;
  }

  std::unique_ptr<Device> device;
  std::unique_ptr<Run> run;

 private:
  static void readTexts() {
    const auto file = Folder(inProject("content/texts")).read("en.json").value_or("{}");
    const Value texts = Json::parse(file)["tokens"];
    auto tokens = Value::map();
    for (const auto& [token, text] : texts.entries())
      tokens.set(token, Value::map({{"en", text}}));
    Settings::GAME_TOKENS() = tokens;
  }
};

}  // namespace ravelo
