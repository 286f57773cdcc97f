#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <random>
#include <string>

namespace ravelo {

// A new folder for one test; it goes with the test.
class TestFolder {
 public:
  TestFolder()
      : path(std::filesystem::temp_directory_path() / ("ravelo_" + std::to_string(std::random_device{}()))) {
    std::filesystem::create_directories(path);
  }
  ~TestFolder() {
    std::error_code error;
    std::filesystem::remove_all(path, error);
  }

  const std::filesystem::path path;
};

}  // namespace ravelo
