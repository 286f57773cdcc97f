#include "HeadlessGame.h"

#include <string_view>
#include <thread>
#include <utility>

#include "engine/core/Framework.h"
#include "platform/display/Container.h"
#include "platform/display/Stage.h"
#include "platform/graphics/Window.h"
#include "platform/input/Keyboard.h"
#include "platform/text/TextField.h"

namespace ravelo {

namespace {

std::unique_ptr<Device> makeDevice(const std::filesystem::path& folder, std::chrono::milliseconds patience) {
  DeviceParts parts;
  parts.files = Files::below(folder);
  parts.files.installed = Folder(BINARY_DIR, Folder::Access::READ_ONLY);
  auto clock = std::make_unique<HandClock>();
  const auto now = std::chrono::system_clock::now().time_since_epoch();
  clock->setUnixMilliseconds(std::chrono::duration_cast<std::chrono::milliseconds>(now).count());
  parts.clock = std::move(clock);
  parts.http.idle = patience;
  auto device = std::make_unique<Device>(std::move(parts));
  device->resize(1280, 720);
  return device;
}

}  // namespace

HeadlessGame::HeadlessGame(const std::filesystem::path& folder, const std::string& server,
                           std::chrono::milliseconds patience)
    : device(makeDevice(folder, patience)), _startUp(server) {
  device->setUncaughtHandler(Framework::uncaughtErrorHandler);
  _startUp.begin();
}

void HeadlessGame::turn() {
  device->turn();
  std::this_thread::sleep_for(std::chrono::microseconds(200));
}

std::string HeadlessGame::openBox() {
  const auto& nodes = Framework::stage().children();
  for (auto node = nodes.rbegin(); node != nodes.rend(); ++node) {
    const auto box = std::dynamic_pointer_cast<Container>(*node);
    const auto text = [&](std::string_view name) {
      const auto field = box ? box->childNamed<TextField>(name) : nullptr;
      return field ? field->text() : std::string();
    };
    if (!text("ok").empty()) return text("title") + " / " + text("message") + " / " + text("ok");
  }
  return {};
}

void HeadlessGame::pressButton() {
  device->keyboard().press({.keyCode = Key::ENTER});
  device->keyboard().release({.keyCode = Key::ENTER});
  turn();
}

}  // namespace ravelo
