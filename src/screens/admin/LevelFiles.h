#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "base/Value.h"

namespace ravelo {

// Files of levels and logs, wherever the administrator keeps them.
namespace LevelFiles {

constexpr std::size_t LARGEST = 4u << 20;  // bytes

void open(std::function<void(const std::string& name, const std::string& text)> whenRead);
void save(const std::string& name, std::string content);

// Missing when the text is no JSON.
Value parse(std::string_view text);

// Says on the screen and in the log why something is no use, and reports it.
void refuse(const std::string& why);

}  // namespace LevelFiles

}  // namespace ravelo
