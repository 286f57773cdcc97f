#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <memory>
#include <string>

#include "engine/core/Run.h"
#include "platform/loop/Device.h"

namespace ravelo {

// A run on a device without a display, in a folder of its own.
class TestRun : public testing::Test {
 protected:
  using Run = ravelo::Run;  // not GoogleTest's function of that name

  TestRun() {
    std::filesystem::remove_all(folder);
    device = Device::headless(folder);
    device->resize(1280, 720);
    run = std::make_unique<Run>(*device);
  }
  ~TestRun() override {
    run.reset();
    device.reset();
    std::filesystem::remove_all(folder);
  }

  void turns(int count) {
    while (count-- > 0)
      device->turn();
  }

  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() /
      ("ravelo_" + std::string(testing::UnitTest::GetInstance()->current_test_info()->name()));
  std::unique_ptr<Device> device;
  std::unique_ptr<Run> run;
};

}  // namespace ravelo
