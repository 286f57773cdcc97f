#pragma once

#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <fstream>
#include <string>
#include <string_view>

#include "platform/files/Folder.h"

namespace ravelo {

// A file that is changed in place: read and written at any position, and extended. What is written has left
// the game when the call returns.
class RecordFile {
 public:
  // Opens the file, making an empty one if there is none.
  RecordFile(const Folder& folder, std::string_view name);
  explicit operator bool() const { return _stream.is_open(); }

  std::uint64_t size() const;
  // What stands there; shorter than asked for at the end of the file.
  std::string read(std::uint64_t position, std::size_t length);
  bool write(std::uint64_t position, std::string_view content);
  bool append(std::string_view content) { return write(size(), content); }

 private:
  std::filesystem::path _path;
  std::fstream _stream;
};

}  // namespace ravelo
