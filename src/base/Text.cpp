#include "base/Text.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

#include "base/WideScan.h"

namespace ravelo::Text {

namespace {

constexpr char32_t BROKEN = 0xfffd;
constexpr double NOT_A_NUMBER = std::numeric_limits<double>::quiet_NaN();

bool isBlank(char character) {
  return static_cast<unsigned char>(character) <= 32;
}
bool isDigit(char character) {
  return character >= '0' && character <= '9';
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

// Case

namespace {

// Capital letters and where their small ones stand. A distance of 1 marks alphabets in which capital and
// small letters take turns.
struct Capitals {
  char32_t first, last;
  char32_t distance;
};
constexpr Capitals CAPITALS[] = {
    {'A', 'Z', 32},     {0xc0, 0xd6, 32},    {0xd8, 0xde, 32},    {0x100, 0x12e, 1},  {0x132, 0x136, 1},
    {0x139, 0x147, 1},  {0x14a, 0x176, 1},   {0x179, 0x17d, 1},   {0x1cd, 0x1db, 1},  {0x1de, 0x1ee, 1},
    {0x1f8, 0x21e, 1},  {0x222, 0x232, 1},   {0x386, 0x386, 38},  {0x388, 0x38a, 37}, {0x38c, 0x38c, 64},
    {0x38e, 0x38f, 63}, {0x391, 0x3a1, 32},  {0x3a3, 0x3ab, 32},  {0x400, 0x40f, 80}, {0x410, 0x42f, 32},
    {0x460, 0x480, 1},  {0x48a, 0x4be, 1},   {0x4c0, 0x4c0, 15},  {0x4c1, 0x4cd, 1},  {0x4d0, 0x52e, 1},
    {0x531, 0x556, 48}, {0x1e00, 0x1e94, 1}, {0x1ea0, 0x1efe, 1},
};
constexpr char32_t CAPITAL_Y_DIAERESIS = 0x178, SMALL_Y_DIAERESIS = 0xff;
constexpr char32_t DOTTED_CAPITAL_I = 0x130, DOTLESS_SMALL_I = 0x131;
constexpr char32_t SMALL_FINAL_SIGMA = 0x3c2, SHARP_S = 0xdf;

template <class Change>
std::string changed(std::string_view text, Change change) {
  std::string result;
  result.reserve(text.size());
  for (std::size_t position = 0; position < text.size();)
    change(result, nextCharacter(text, position));
  return result;
}

void appendUpper(std::string& text, char32_t character) {
  if (character == SHARP_S)
    text += "SS";
  else
    append(text, toUpper(character));
}

}  // namespace

char32_t toLower(char32_t character) {
  if (character < 0x80) return character >= 'A' && character <= 'Z' ? character + 32 : character;
  if (character == CAPITAL_Y_DIAERESIS) return SMALL_Y_DIAERESIS;
  if (character == DOTTED_CAPITAL_I) return 'i';
  for (const Capitals& row : CAPITALS) {
    if (character < row.first || character > row.last) continue;
    return row.distance > 1 || (character - row.first) % 2 == 0 ? character + row.distance : character;
  }
  return character;
}

char32_t toUpper(char32_t character) {
  if (character < 0x80) return character >= 'a' && character <= 'z' ? character - 32 : character;
  if (character == SMALL_Y_DIAERESIS) return CAPITAL_Y_DIAERESIS;
  if (character == DOTLESS_SMALL_I) return 'I';
  if (character == SMALL_FINAL_SIGMA) return 0x3a3;
  for (const Capitals& row : CAPITALS) {
    const char32_t capital = character - row.distance;
    if (capital < row.first || capital > row.last) continue;
    if (row.distance > 1 || (capital - row.first) % 2 == 0) return capital;
  }
  return character;
}

std::string toUpper(std::string_view text) {
  return changed(text, appendUpper);
}

std::string toLower(std::string_view text) {
  return changed(text, [](std::string& result, char32_t character) { append(result, toLower(character)); });
}

std::string capitalized(std::string_view text) {
  const std::string_view first = head(text, 1);
  return toUpper(first) += text.substr(first.size());
}

bool equalsIgnoreCase(std::string_view left, std::string_view right) {
  std::size_t leftPosition = 0, rightPosition = 0;
  while (leftPosition < left.size() && rightPosition < right.size())
    if (toLower(nextCharacter(left, leftPosition)) != toLower(nextCharacter(right, rightPosition)))
      return false;
  return leftPosition == left.size() && rightPosition == right.size();
}

// URLs

std::string percentEncode(std::string_view text) {
  constexpr std::string_view DIGITS = "0123456789ABCDEF";
  std::string encoded;
  for (char character : text) {
    const char32_t letter = static_cast<unsigned char>(character) | 0x20u;
    if ((letter >= 'a' && letter <= 'z') || isDigit(character) ||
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

// Numbers to text

std::string fromNumber(double number) {
  if (std::isnan(number)) return "NaN";
  if (std::isinf(number)) return number > 0 ? "Infinity" : "-Infinity";
  if (number == 0) return "0";
  char text[32];
  const double size = std::abs(number);
  if (size >= 1e-6 && size < 9007199254740992.0)
    return {text, std::to_chars(text, text + sizeof text, number, std::chars_format::fixed).ptr};

  char* const end = std::to_chars(text, text + sizeof text, size, std::chars_format::scientific).ptr;
  char* const mark = std::find(text, end, 'e');
  std::string digits(text, mark);
  int exponent = 0;
  std::from_chars(mark + (mark[1] == '+' ? 2 : 1), end, exponent);
  std::string result = number < 0 ? "-" : "";
  if (exponent >= 0 && exponent < 21) {
    if (digits.size() > 1) digits.erase(1, 1);
    digits.resize(static_cast<std::size_t>(exponent) + 1, '0');
    return result += digits;
  }
  result += digits;
  result += exponent < 0 ? "e" : "e+";
  return result += std::to_string(exponent);
}

std::string fixed(double number, int decimals) {
  if (!std::isfinite(number)) return fromNumber(number);
  decimals = std::clamp(decimals, 0, 20);
  char text[400];
  const auto write = [&](int places) {
    return std::to_chars(text, text + sizeof text, number, std::chars_format::fixed, places).ptr;
  };
  // An exact half, which the library would round to the even side.
  const double scaled = std::ldexp(number, decimals + 1);
  if (number != std::trunc(number) && scaled == std::trunc(scaled) && write(decimals + 1)[-1] == '5')
    number = std::nextafter(number, number > 0 ? HUGE_VAL : -HUGE_VAL);
  std::string result(text, write(decimals));
  if (result[0] == '-' && result.find_first_not_of("-0.") == std::string::npos) result.erase(0, 1);
  return result;
}

std::string grouped(double number, char separator) {
  if (std::isnan(number)) return "0";
  std::string text = fixed(std::round(number), 0);
  if (!std::isfinite(number)) return text;
  const std::size_t firstDigit = text[0] == '-' ? 1 : 0;
  for (std::size_t place = text.size(); place > firstDigit + 3;) {
    place -= 3;
    text.insert(place, 1, separator);
  }
  return text;
}

// Text to numbers

namespace {

// Reads sign, digits, fraction and exponent, or "Infinity". The text behind the number remains.
double takeNumber(std::string_view& text) {
  std::string_view rest = text;
  const bool isNegative = !rest.empty() && rest[0] == '-';
  if (isNegative || (!rest.empty() && rest[0] == '+')) rest.remove_prefix(1);
  double number = std::numeric_limits<double>::infinity();
  if (rest.starts_with("Infinity")) {
    text = rest.substr(8);
    return isNegative ? -number : number;
  }
  // The library would take "inf" and "nan" for numbers.
  const bool begins =
      !rest.empty() && (isDigit(rest[0]) || (rest[0] == '.' && rest.size() > 1 && isDigit(rest[1])));
  if (!begins) return NOT_A_NUMBER;
  const auto [end, error] = std::from_chars(rest.data(), rest.data() + rest.size(), number);
  if (error == std::errc::result_out_of_range) {
    // Too small or too large? Its whole digits and its exponent tell.
    const std::string_view written(rest.data(), static_cast<std::size_t>(end - rest.data()));
    const std::size_t mark = written.find_first_of("eE");
    const bool isSmall =
        mark == std::string_view::npos ? written[0] == '0' || written[0] == '.' : written[mark + 1] == '-';
    number = isSmall ? 0 : std::numeric_limits<double>::infinity();
  }
  text = rest.substr(static_cast<std::size_t>(end - rest.data()));
  return isNegative ? -number : number;
}

}  // namespace

double toNumber(std::string_view text) {
  text = trim(text);
  if (text.empty()) return 0;
  if (text.size() > 2 && text[0] == '0' && (text[1] | 0x20) == 'x') {
    std::uint64_t number = 0;
    const auto [end, error] = std::from_chars(text.data() + 2, text.data() + text.size(), number, 16);
    const bool isWhole = end == text.data() + text.size() && error == std::errc();
    return isWhole ? static_cast<double>(number) : NOT_A_NUMBER;
  }
  const double number = takeNumber(text);
  return text.empty() ? number : NOT_A_NUMBER;
}

double leadingNumber(std::string_view text) {
  text = trimLeft(text);
  return takeNumber(text);
}

std::int32_t leadingInt(std::string_view text) {
  text = trimLeft(text);
  const bool isNegative = !text.empty() && text[0] == '-';
  if (isNegative || (!text.empty() && text[0] == '+')) text.remove_prefix(1);
  double number = 0;
  for (; !text.empty() && isDigit(text[0]); text.remove_prefix(1))
    number = number * 10 + (text[0] - '0');
  return static_cast<std::int32_t>(wrapToUint(isNegative ? -number : number));
}

std::uint32_t wrapToUint(double number) {
  // Nearly every number fits at once.
  if (number > -2147483649.0 && number < 2147483648.0)
    return static_cast<std::uint32_t>(static_cast<std::int32_t>(number));
  if (!std::isfinite(number)) return 0;
  const double wrapped = std::fmod(std::trunc(number), 4294967296.0);
  return static_cast<std::uint32_t>(static_cast<std::int64_t>(wrapped));
}

}  // namespace ravelo::Text
