#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

// zlib streams (RFC 1950): server answers, built-in tables, packed request fields.
namespace ravelo::Zlib {

inline constexpr std::size_t UNPACKED_LIMIT = 64u << 20;

std::string compress(std::string_view content);
// None if the bytes are no whole zlib stream or unpack to more than the limit. Bytes after it are ignored.
std::optional<std::string> uncompress(std::string_view packed, std::size_t limit = UNPACKED_LIMIT);

// The same for a stream without its frame (RFC 1951), as zip archives hold it.
std::optional<std::string> inflateRaw(std::string_view packed, std::size_t limit = UNPACKED_LIMIT);

}  // namespace ravelo::Zlib
