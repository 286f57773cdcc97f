#pragma once

#include "base/Value.h"

// What stands for "nothing to do": the default of optional callbacks.
namespace ravelo::Nil {

inline constexpr auto Function = [](const auto&...) { return Value(nullptr); };

// Reads as null, whatever was written to it.
inline constexpr struct {
  operator Value() const { return nullptr; }
  void operator=(const Value&) const {}
} Variable;

}  // namespace ravelo::Nil
