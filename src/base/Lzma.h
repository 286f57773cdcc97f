#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

// The classic .lzma form (13-byte header) of packed levels.
namespace ravelo::Lzma {

inline constexpr std::size_t UNPACKED_LIMIT = 64u << 20;

// Packs quickly rather than tightly: it runs at every start of a level.
std::string compress(std::string_view content);
// None if the bytes are broken or unpack to more than the limit. The header may know the size or leave it
// open.
std::optional<std::string> uncompress(std::string_view packed, std::size_t limit = UNPACKED_LIMIT);

}  // namespace ravelo::Lzma
