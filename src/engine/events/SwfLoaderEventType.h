#pragma once

#include <string_view>

namespace ravelo {

// Names of the events that a loader of picture libraries raises on itself.
namespace SwfLoaderEventType {

constexpr std::string_view SWF_LOADED = "SwfLoaderEventType::SWF_LOADED";
constexpr std::string_view SWF_LOADING_ERROR = "SwfLoaderEventType::SWF_LOADING_ERROR";

}  // namespace SwfLoaderEventType

}  // namespace ravelo
