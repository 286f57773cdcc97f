#pragma once

#include <filesystem>
#include <fstream>
#include <string>

#include "Folders.h"

namespace ravelo {

// What comes with the game, in a folder of its own, so that a test can damage some of it.
class InstalledFiles {
 public:
  explicit InstalledFiles(std::filesystem::path folder) : _folder(std::move(folder)) {
    namespace fs = std::filesystem;
    fs::create_directories(_folder / "packs");
    for (const char* shared : {"", "packs"})
      for (const auto& entry : fs::directory_iterator(fs::path(inBuild()) / shared))
        if (const auto link = _folder / shared / entry.path().filename(); !fs::exists(link))
          fs::create_symlink(entry.path(), link);
  }

  const std::filesystem::path& folder() const { return _folder; }
  void damage(const std::string& pack) const {
    std::filesystem::remove(_folder / "packs" / pack);
    std::ofstream(_folder / "packs" / pack) << "torn";
  }
  void repair(const std::string& pack) const {
    std::filesystem::remove(_folder / "packs" / pack);
    std::filesystem::create_symlink(std::filesystem::path(inBuild()) / "packs" / pack,
                                    _folder / "packs" / pack);
  }

 private:
  const std::filesystem::path _folder;
};

}  // namespace ravelo
