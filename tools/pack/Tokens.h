#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "base/Value.h"

namespace ravelo {

// The texts that the game's sources or its layouts ask for and nobody has written, each with the file that
// asks. `tokens` are those that there are, by their upper-case names.
std::vector<std::string> missingTexts(const Value& tokens, const std::filesystem::path& content,
                                      const std::filesystem::path& sources);

}  // namespace ravelo
