#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <memory>
#include <utility>

#include "../platform/device/Happens.h"
#include "../platform/device/TestFolder.h"
#include "engine/core/Run.h"
#include "platform/display/TouchRouter.h"
#include "platform/input/Keyboard.h"
#include "platform/loop/Device.h"

namespace ravelo {

// A run on a device without a display, in a folder of its own.
class TestRun : public testing::Test {
 protected:
  using Run = ravelo::Run;  // not GoogleTest's function of that name

  explicit TestRun(std::unique_ptr<NetworkExtension> network = {}) {
    device = Device::headless(folder, {}, std::move(network));
    device->resize(1280, 720);
    run = std::make_unique<Run>(*device);
  }

  void turns(int count) {
    while (count-- > 0)
      device->turn();
  }
  template <class Condition>
  bool happens(Condition condition) {
    return ravelo::happens(*device, condition);
  }

  // Enter presses the marked button of the box on top, once the player has seen it.
  void press(int keyCode = Key::ENTER) {
    turns(TouchRouter::SIGHT);
    device->keyboard().press({.keyCode = keyCode});
    device->keyboard().release({.keyCode = keyCode});
    turns(1);
  }

  const TestFolder home;
  const std::filesystem::path& folder = home.path;
  std::unique_ptr<Device> device;
  std::unique_ptr<Run> run;
};

}  // namespace ravelo
