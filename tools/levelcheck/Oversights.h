#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace ravelo {

// What the game would play without a word, and what is a mistake all the same: a misspelt key, a goal that
// cannot be reached.
std::vector<std::string> oversightsOf(const std::filesystem::path& file);

}  // namespace ravelo
