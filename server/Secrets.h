#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

// Randomness and digests for what nobody may guess.
namespace ravelo::Secrets {

std::string randomHex(std::size_t bytes);
std::uint64_t randomBelow(std::uint64_t limit);

std::string digest(std::string_view text);                      // SHA-256 in hexadecimal
std::string sign(std::string_view key, std::string_view text);  // HMAC-SHA256 in hexadecimal
// Takes as long for a nearly right text as for a wrong one.
bool equal(std::string_view left, std::string_view right);

}  // namespace ravelo::Secrets
