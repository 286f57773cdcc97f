#pragma once

#include <cstdint>
#include <string_view>

// What the reader and the writer of AMF 3 agree on.
namespace ravelo::Amf3 {

enum Marker : std::uint8_t {
  UNDEFINED,
  NONE,
  NO,
  YES,
  INTEGER,
  DOUBLE,
  STRING,
  XML_DOCUMENT,
  DATE,
  LIST,
  OBJECT,
  XML,
  BYTES,
  AFTER_LAST
};

inline constexpr int DEEPEST = 500;
// The entry of a map that names its class.
inline constexpr std::string_view CLASS_NAME = "__className";

}  // namespace ravelo::Amf3
