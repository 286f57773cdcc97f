#include "base/WithoutKeys.h"

#include <algorithm>
#include <array>

namespace ravelo {

namespace {

using namespace std::string_view_literals;

// The last one is what a social network says at a login.
constexpr std::array KEYS{"authKey"sv, "ak"sv, "auth_key"sv, "AuthKey"sv, "FBauthKey"sv, "external_data"sv};
// Their beginnings still tell players apart.
constexpr std::array IDS{"idExternal"sv, "eid"sv,  "fv_eid"sv, "ExternalID"sv,
                         "udid"sv,       "UDID"sv, "gid"sv,    "fv_gid"sv};
constexpr std::size_t ID_LETTERS_SHOWN = 4;
constexpr std::size_t LONG_NUMBER = 32;  // digits of a device's identity

template <class Names>
bool isOneOf(const Names& names, std::string_view name) {
  return std::find(names.begin(), names.end(), name) != names.end();
}

bool isNameLetter(char letter) {
  return (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z') ||
         (letter >= '0' && letter <= '9') || letter == '_';
}

// Where the value of a name begins: behind quotes, blanks, and one of : = [. The end if there is none.
std::size_t findValue(std::string_view text, std::size_t place) {
  const auto skip = [&](std::string_view letters) {
    place = std::min(text.find_first_not_of(letters, place), text.size());
  };
  skip("\"'\\ ");
  if (place == text.size() || ":=["sv.find(text[place]) == text.npos) return text.size();
  ++place;
  skip("\"'\\ ");
  return place;
}

bool isHexDigit(char letter) {
  return (letter >= '0' && letter <= '9') || (letter >= 'a' && letter <= 'f');
}

std::string shortenLongNumbers(std::string_view text) {
  std::string result;
  std::size_t copied = 0;
  for (std::size_t start = 0; start < text.size(); ++start) {
    if (!isHexDigit(text[start])) continue;
    auto end = start;
    while (end < text.size() && isHexDigit(text[end]))
      ++end;
    if (end - start >= LONG_NUMBER) {
      result.append(text, copied, start + ID_LETTERS_SHOWN - copied).append("...");
      copied = end;
    }
    start = end;
  }
  return result.append(text, copied);
}

std::string blankNamedValues(std::string_view text) {
  std::string result;
  std::size_t copied = 0;
  for (std::size_t place = 0; place < text.size();) {
    if (!isNameLetter(text[place])) {
      ++place;
      continue;
    }
    const auto start = place;
    while (place < text.size() && isNameLetter(text[place]))
      ++place;
    const auto name = text.substr(start, place - start);
    const bool isKey = isOneOf(KEYS, name);
    if (!isKey && !isOneOf(IDS, name)) continue;

    const auto value = findValue(text, place);
    auto end = std::min(text.find_first_of("\"'\\&,;}]) \t\r\n", value), text.size());
    const auto shown = isKey ? value : std::min(end, value + ID_LETTERS_SHOWN);
    if (shown == end) continue;
    result.append(text, copied, shown - copied).append(isKey ? "***" : "...");
    place = copied = end;
  }
  return result.append(text, copied);
}

}  // namespace

std::string withoutKeys(std::string_view text) {
  return blankNamedValues(shortenLongNumbers(text));
}

}  // namespace ravelo
