#pragma once

#include <string>
#include <string_view>

namespace ravelo {

// For logs and reports: a text without what would let a stranger log in as the player.
//
// Devices' identities, by which guests log in, and the keys of accounts are long hexadecimal numbers. Of each
// such number only the beginning stays, wherever it stands. Other keys are blanked, and other players' ids
// shortened, behind their names: "authKey: "x"", "ak=x&", "{"idExternal":"x"}".
//
// A server may name a guest otherwise. The `login` of whoever plays is blanked wherever it stands, also in
// the form of a request.
std::string withoutSecrets(std::string_view text, std::string_view login = {});

}  // namespace ravelo
