#pragma once

#include <optional>
#include <string>
#include <string_view>

// Base64 in the standard alphabet, without line breaks.
namespace ravelo::Base64 {

std::string encode(std::string_view bytes);
// None if a character is foreign or the length impossible. The padding may be absent.
std::optional<std::string> decode(std::string_view text);

}  // namespace ravelo::Base64
