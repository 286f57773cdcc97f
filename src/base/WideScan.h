#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>

// Looks at texts eight bytes at a time.
namespace ravelo::WideScan {

static_assert(std::endian::native == std::endian::little, "the first byte of a text is the lowest here");

inline constexpr std::uint64_t ONES = 0x0101010101010101;
inline constexpr std::uint64_t HIGH_BITS = ONES * 0x80;

inline std::uint64_t load(const char* from) {
  std::uint64_t word;
  std::memcpy(&word, from, sizeof word);
  return word;
}

// The high bit of each byte below the limit (at most 128). Only the first one found is certain.
inline constexpr std::uint64_t bytesBelow(std::uint64_t word, std::uint64_t limit) {
  return (word - ONES * limit) & ~word & HIGH_BITS;
}
inline constexpr std::uint64_t bytesEqual(std::uint64_t word, char byte) {
  return bytesBelow(word ^ ONES * static_cast<unsigned char>(byte), 1);
}

// The first byte that a JSON text cannot hold as it is: a quotation mark, a backslash, a control character.
inline const char* findSpecial(const char* from, const char* end) {
  while (end - from >= 8) {
    const std::uint64_t word = load(from);
    const std::uint64_t special = bytesBelow(word, 0x20) | bytesEqual(word, '"') | bytesEqual(word, '\\');
    if (special) return from + std::countr_zero(special) / 8;
    from += 8;
  }
  while (from != end && *from != '"' && *from != '\\' && static_cast<unsigned char>(*from) >= 0x20)
    ++from;
  return from;
}

inline bool isAscii(const char* from, const char* end) {
  std::uint64_t seen = 0;
  for (; end - from >= 8; from += 8)
    seen |= load(from);
  for (; from != end; ++from)
    seen |= static_cast<std::uint64_t>(static_cast<unsigned char>(*from));
  return (seen & HIGH_BITS) == 0;
}

}  // namespace ravelo::WideScan
