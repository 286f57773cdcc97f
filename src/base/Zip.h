#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Archives that people make with their own programs.
namespace ravelo::Zip {

inline constexpr std::size_t UNPACKED_LIMIT = 64u << 20;  // of all files together

struct File {
  std::string name;  // with its folders
  std::string content;
};

// All files in the order of the archive. None for one that is damaged, locked by a password, or too large;
// the problem then says which.
std::optional<std::vector<File>> read(std::string_view archive, std::string& problem);

}  // namespace ravelo::Zip
