#pragma once

#include "base/Json.h"

// The JSON of the game's own talk with servers and side files.
namespace ravelo::JsonUtil {

// Tries the standard first, then iParse. A missing value tells of failure; the error is that of iParse.
Value parse(std::string_view text, Json::Error* error = nullptr);
inline Value decode(std::string_view text, Json::Error* error = nullptr) {
  return JsonUtil::parse(text, error);
}

std::string stringify(const Value& value);
inline std::string encode(const Value& value) {
  return stringify(value);
}

// Forgives comments, line breaks inside texts, hexadecimal numbers, leading zeros, and anything after the
// first value. It knows no exponents.
Value iParse(std::string_view text, Json::Error* error = nullptr);

}  // namespace ravelo::JsonUtil
