#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "base/Value.h"

// JSON texts, read by the letter of the standard. JsonUtil forgives more.
namespace ravelo::Json {

struct Error {
  std::string message;  // empty: no error
  std::size_t position = 0;
  int line = 0;  // from 1 on; JsonUtil leaves it at 0

  std::string toText() const { return "line " + std::to_string(line) + ": " + message; }
};

struct Limits {
  int depth = 500;               // lists and maps inside each other
  std::size_t size = 64u << 20;  // bytes of text, read or written
};

// A missing value tells of a text that is not JSON; nothing in JSON itself is ever missing. Maps keep the
// order of the text; a key that occurs twice keeps its last value.
Value parse(std::string_view text, Error* error = nullptr, const Limits& limits = {});

// Always JSON: what JSON cannot say becomes null (NaN, natives, a list inside itself), bytes become base64
// and dates ISO 8601. Missing entries of maps are left out. "" if the text would outgrow its limits.
std::string write(const Value& value, const Limits& limits = {});
// The same for people: on one line where it fits, else one entry a line, two spaces a level.
std::string writePretty(const Value& value, const Limits& limits = {});

}  // namespace ravelo::Json
