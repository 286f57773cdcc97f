#pragma once

#include <string>
#include <string_view>

#include "base/Value.h"

// Any value as a text for logs and reports. Keys that open a player's account are never shown.
namespace ravelo::TracerExtended {

std::string obj(const Value& object, std::string_view title = {});
std::string lev(const Value& object, int depth, std::string_view title = {});  // not below this depth

}  // namespace ravelo::TracerExtended
