#pragma once

#include <string>
#include <string_view>

namespace ravelo {

// Keeps what would let a stranger log in as the player out of logs and reports.
namespace Secrets {

// A text in which the values of auth keys are blanked and those of players' ids shortened, wherever their
// names stand: "authKey: "x"", "ak=x&", "{"idExternal":"x"}".
std::string blank(std::string_view text);

}  // namespace Secrets

}  // namespace ravelo
