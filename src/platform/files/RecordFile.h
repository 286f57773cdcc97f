#pragma once

#include <cstdint>
#include <cstdio>
#include <memory>
#include <string>
#include <string_view>

#include "platform/files/Folder.h"

namespace ravelo {

// A file that is changed in place: read and written at any position, extended and cut.
class RecordFile {
 public:
  // Opens the file, making an empty one if there is none.
  RecordFile(const Folder& folder, std::string_view name);
  explicit operator bool() const { return _file != nullptr; }

  std::uint64_t size() const;
  // What stands there; shorter than asked for at the end of the file.
  std::string read(std::uint64_t position, std::size_t length) const;
  bool write(std::uint64_t position, std::string_view content);
  bool append(std::string_view content) { return write(size(), content); }
  bool truncate(std::uint64_t size);

 private:
  struct Close {
    void operator()(std::FILE* file) const { std::fclose(file); }
  };
  std::unique_ptr<std::FILE, Close> _file;
};

}  // namespace ravelo
