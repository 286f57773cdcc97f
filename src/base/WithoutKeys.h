#pragma once

#include <string>
#include <string_view>

namespace ravelo {

// A text without what would let a stranger log in as somebody. For logs and reports of the game there is
// Debug::withoutSecrets, which also knows who plays.
//
// Devices' identities, by which guests log in, and the keys of accounts are long hexadecimal numbers. Of each
// such number only the beginning stays, wherever it stands. Other keys are blanked, and other players' ids
// shortened, behind their names: "authKey: "x"", "ak=x&", "{"idExternal":"x"}".
std::string withoutKeys(std::string_view text);

}  // namespace ravelo
