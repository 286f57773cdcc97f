#pragma once

#include "base/Value.h"

// What stands for "nothing to do": the default of optional callbacks.
namespace ravelo::Nil {

inline constexpr auto Function = [](const auto&...) { return Value(nullptr); };

}  // namespace ravelo::Nil
