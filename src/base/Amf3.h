#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

#include "base/Value.h"

// AMF 3, the binary form of server answers, built-in tables, side files and packed levels.
namespace ravelo::Amf3 {

struct Result {
  Value value;
  std::string error;         // empty: the value was read
  bool isAmf3 = true;        // false if the very first byte announces nothing that AMF 3 knows
  std::size_t consumed = 0;  // bytes that belong to the value; what follows them is the caller's

  explicit operator bool() const { return error.empty() && isAmf3; }
};

// Reads one value. Lists and maps that contain themselves come back so.
Result read(std::string_view bytes);

// Lists and maps that occur twice are written once and referred to. None if the value holds more than the
// format can count, or is nested too deeply.
std::optional<std::string> write(const Value& value);

}  // namespace ravelo::Amf3
