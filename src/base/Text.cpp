#include "base/Text.h"

#include <charconv>

#include "base/WideScan.h"

namespace ravelo::Text {

namespace {

constexpr char32_t BROKEN = 0xfffd;

bool isBlank(char character) {
  return static_cast<unsigned char>(character) <= 32;
}

template <class Part>
std::string joined(std::span<const Part> parts, std::string_view separator) {
  std::string text;
  for (const Part& part : parts) {
    if (&part != parts.data()) text += separator;
    text += part;
  }
  return text;
}

}  // namespace

std::string_view trimLeft(std::string_view text) {
  while (!text.empty() && isBlank(text.front()))
    text.remove_prefix(1);
  return text;
}

std::string_view trimRight(std::string_view text) {
  while (!text.empty() && isBlank(text.back()))
    text.remove_suffix(1);
  return text;
}

std::string_view trim(std::string_view text) {
  return trimLeft(trimRight(text));
}

std::vector<std::string_view> split(std::string_view text, std::string_view separator) {
  std::vector<std::string_view> parts;
  std::size_t from = 0;
  if (!separator.empty())
    for (std::size_t to; (to = text.find(separator, from)) != std::string_view::npos;) {
      parts.push_back(text.substr(from, to - from));
      from = to + separator.size();
    }
  parts.push_back(text.substr(from));
  return parts;
}

std::string join(std::span<const std::string> parts, std::string_view separator) {
  return joined(parts, separator);
}
std::string join(std::span<const std::string_view> parts, std::string_view separator) {
  return joined(parts, separator);
}

std::string replaceAll(std::string_view text, std::string_view find, std::string_view replacement) {
  if (find.empty()) return std::string(text);
  std::string replaced;
  std::size_t from = 0;
  for (std::size_t to; (to = text.find(find, from)) != std::string_view::npos; from = to + find.size()) {
    replaced += text.substr(from, to - from);
    replaced += replacement;
  }
  return replaced += text.substr(from);
}

// Characters

char32_t nextCharacter(std::string_view text, std::size_t& position) {
  const auto byteAt = [text](std::size_t place) {
    return place < text.size() ? static_cast<unsigned char>(text[place]) : 0u;
  };
  const unsigned first = byteAt(position++);
  if (first < 0x80) return first;
  // Overlong forms, surrogates and what lies beyond Unicode show in the second byte.
  const int following = first >= 0xc2 && first < 0xe0 ? 1 : first >= 0xe0 && first < 0xf0 ? 2 : 3;
  if (first < 0xc2 || first > 0xf4) return BROKEN;
  const unsigned lowest = first == 0xe0 ? 0xa0 : first == 0xf0 ? 0x90 : 0x80;
  const unsigned highest = first == 0xed ? 0x9f : first == 0xf4 ? 0x8f : 0xbf;
  if (byteAt(position) < lowest || byteAt(position) > highest) return BROKEN;
  char32_t character = first & (0x3fu >> following);
  for (int byte = 0; byte < following; ++byte) {
    if ((byteAt(position) & 0xc0) != 0x80) return BROKEN;
    character = character << 6 | (byteAt(position++) & 0x3f);
  }
  return character;
}

std::size_t length(std::string_view text) {
  std::size_t count = 0;
  for (std::size_t position = 0; position < text.size(); ++count)
    nextCharacter(text, position);
  return count;
}

std::u32string characters(std::string_view text) {
  std::u32string characters;
  characters.reserve(text.size());
  for (std::size_t position = 0; position < text.size();)
    characters += nextCharacter(text, position);
  return characters;
}

void append(std::string& text, char32_t character) {
  if (character > 0x10ffff || (character >= 0xd800 && character < 0xe000)) character = BROKEN;
  const auto add = [&text](char32_t byte) { text += static_cast<char>(byte); };
  if (character < 0x80) return add(character);
  if (character < 0x800) {
    add(0xc0 | character >> 6);
  } else {
    if (character < 0x10000) {
      add(0xe0 | character >> 12);
    } else {
      add(0xf0 | character >> 18);
      add(0x80 | (character >> 12 & 0x3f));
    }
    add(0x80 | (character >> 6 & 0x3f));
  }
  add(0x80 | (character & 0x3f));
}

std::string_view head(std::string_view text, std::size_t characters) {
  std::size_t position = 0;
  while (characters-- > 0 && position < text.size())
    nextCharacter(text, position);
  return text.substr(0, position);
}

// Whether eight bytes, the first of which begins a character, are whole characters of one or two bytes. The
// last one may continue behind them.
static bool areShortCharacters(std::uint64_t word) {
  const std::uint64_t high = word & WideScan::HIGH_BITS;
  const std::uint64_t leading = high & word << 1;
  const std::uint64_t following = high & ~(word << 1);
  const std::uint64_t longer = leading & word << 2;
  // 0xc0 and 0xc1 begin no character.
  const std::uint64_t sound = (word & WideScan::ONES * 0x1e) + WideScan::ONES * 0x7e;
  return following == leading << 8 && (longer | (leading & ~sound)) == 0;
}

bool isValid(std::string_view text) {
  for (std::size_t position = 0; position < text.size();) {
    if (text.size() >= 8) {
      const std::size_t left = text.size() - position;
      const std::uint64_t word = left >= 8 ? WideScan::load(text.data() + position)
                                           : WideScan::load(text.data() + text.size() - 8) >> (8 - left) * 8;
      if (areShortCharacters(word)) {
        const bool goesOn = word >> 62 == 3;
        position += goesOn ? 7 : 8;
        continue;
      }
    }
    if (static_cast<unsigned char>(text[position]) < 0x80)
      ++position;
    else if (nextCharacter(text, position) == BROKEN && !text.substr(0, position).ends_with("\xef\xbf\xbd"))
      return false;
  }
  return true;
}

std::string repaired(std::string_view text) {
  std::string repaired;
  repaired.reserve(text.size());
  for (std::size_t position = 0; position < text.size();)
    append(repaired, nextCharacter(text, position));
  return repaired;
}

// URLs

std::string percentEncode(std::string_view text) {
  constexpr std::string_view DIGITS = "0123456789ABCDEF";
  std::string encoded;
  for (char character : text) {
    const char32_t letter = static_cast<unsigned char>(character) | 0x20u;
    if ((letter >= 'a' && letter <= 'z') || (character >= '0' && character <= '9') ||
        std::string_view("-_.~").find(character) != std::string_view::npos) {
      encoded += character;
    } else {
      encoded += '%';
      encoded += DIGITS[static_cast<unsigned char>(character) >> 4];
      encoded += DIGITS[character & 15];
    }
  }
  return encoded;
}

std::string percentDecode(std::string_view text) {
  std::string decoded;
  for (std::size_t place = 0; place < text.size(); ++place) {
    unsigned byte = 0;
    const char* digits = text.data() + place + 1;
    const bool isEscape = text[place] == '%' && text.size() - place > 2 &&
                          std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2;
    decoded += isEscape ? static_cast<char>(byte) : text[place];
    if (isEscape) place += 2;
  }
  return decoded;
}

}  // namespace ravelo::Text
