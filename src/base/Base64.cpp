#include "base/Base64.h"

#include <array>
#include <cstdint>

namespace ravelo::Base64 {

namespace {

constexpr std::string_view ALPHABET = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr std::uint8_t FOREIGN = 0xff;

constexpr std::array<std::uint8_t, 256> DIGITS = [] {
  std::array<std::uint8_t, 256> digits{};
  digits.fill(FOREIGN);
  for (std::size_t digit = 0; digit < ALPHABET.size(); ++digit)
    digits[static_cast<unsigned char>(ALPHABET[digit])] = static_cast<std::uint8_t>(digit);
  return digits;
}();

}  // namespace

std::string encode(std::string_view bytes) {
  std::string text((bytes.size() + 2) / 3 * 4, '=');
  std::size_t written = 0;
  for (std::size_t place = 0; place < bytes.size(); place += 3) {
    const std::size_t count = std::min<std::size_t>(bytes.size() - place, 3);
    std::uint32_t group = 0;
    for (std::size_t byte = 0; byte < 3; ++byte)
      group = group << 8 | (byte < count ? static_cast<unsigned char>(bytes[place + byte]) : 0u);
    for (std::size_t digit = 0; digit <= count; ++digit)
      text[written + digit] = ALPHABET[group >> (18 - 6 * digit) & 63];
    written += 4;
  }
  return text;
}

std::optional<std::string> decode(std::string_view text) {
  if (text.size() % 4 == 0 && text.ends_with('=')) text.remove_suffix(text.ends_with("==") ? 2 : 1);
  if (text.size() % 4 == 1) return std::nullopt;
  std::string bytes(text.size() * 3 / 4, '\0');
  std::size_t written = 0;
  std::uint32_t group = 0;
  unsigned bits = 0;
  std::uint8_t met = 0;
  for (char character : text) {
    const std::uint8_t digit = DIGITS[static_cast<unsigned char>(character)];
    met |= digit;
    group = group << 6 | digit;
    bits += 6;
    if (bits >= 8) {
      bits -= 8;
      bytes[written++] = static_cast<char>(group >> bits);
    }
  }
  if (met == FOREIGN) return std::nullopt;
  return bytes;
}

}  // namespace ravelo::Base64
